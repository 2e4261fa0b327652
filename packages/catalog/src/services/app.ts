import { appLibraryDatabase, appStorageAdapter, provideCatalogMaterialization } from '@qelvo/library';
import { createDevProxyingFetch } from '../foundations/proxyingFetch';
import { createXtreamGuideBrowser } from '../guide/browser';
import { createM3uCachedCatalogBrowser } from '../m3u/browser';
import { createCatalogMaterializationService } from '../materialization/service';
import { createTmdbEnrichmentService } from '../tmdb/service';
import { tmdbBaseUrl, tmdbToken } from '../tmdb/settings';
import { createXtreamRemoteCatalogBrowser } from '../xtream/browser';

/** The longest wait for a provider's server. Slow servers need this long before they send a long list. */
export const providerNetworkTimeoutMs = 45_000;
/** Only a few guides are requested at the same time, so a server that is slow with one holds up the others. */
const guideTimeoutMs = 7000;
export const devProxyingFetch = createDevProxyingFetch();

const network = { fetchImpl: devProxyingFetch, timeoutMs: providerNetworkTimeoutMs };

export const appM3uCachedCatalogBrowser = createM3uCachedCatalogBrowser({
  ...network,
  enableSessionCache: true,
});
export const appXtreamGuideBrowser = createXtreamGuideBrowser({ ...network, timeoutMs: guideTimeoutMs });
export const appXtreamRemoteCatalogBrowser = createXtreamRemoteCatalogBrowser(network);

/** Uses the page's own `fetch`, because the film database accepts requests from pages. */
export const appTmdbEnrichmentService = createTmdbEnrichmentService({
  apiKey: tmdbToken,
  baseUrl: tmdbBaseUrl,
});

export const appCatalogMaterializationService = createCatalogMaterializationService({
  adapter: appStorageAdapter,
  database: appLibraryDatabase,
  xtreamBrowser: appXtreamRemoteCatalogBrowser,
  m3uBrowser: appM3uCachedCatalogBrowser,
});

export const appCatalogServices = Object.freeze({ appCatalogMaterializationService });

// The library package needs this service to copy a category to the favourites. It must not import the
// catalogue package, so it gets the service here.
provideCatalogMaterialization(appCatalogServices.appCatalogMaterializationService);
