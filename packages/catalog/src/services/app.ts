import { appLibraryDatabase, appStorageAdapter, provideCatalogMaterialization } from '@qelvo/library';
import { createDevProxyingFetch } from '../foundations/proxyingFetch';
import { createXtreamGuideBrowser } from '../guide/browser';
import { createM3uCachedCatalogBrowser } from '../m3u/browser';
import { createCatalogMaterializationService } from '../materialization/service';
import { createTmdbEnrichmentService } from '../tmdb/service';
import { tmdbBaseUrl, tmdbToken } from '../tmdb/settings';
import { createXtreamRemoteCatalogBrowser } from '../xtream/browser';

/** Slow panels take their time over a long list. */
export const providerNetworkTimeoutMs = 45_000;
export const devProxyingFetch = createDevProxyingFetch();

const network = { fetchImpl: devProxyingFetch, timeoutMs: providerNetworkTimeoutMs };

// Made in this order: each takes the ones before it.
export const appM3uCachedCatalogBrowser = createM3uCachedCatalogBrowser({
  ...network,
  enableSessionCache: true,
});
export const appXtreamGuideBrowser = createXtreamGuideBrowser(network);
export const appXtreamRemoteCatalogBrowser = createXtreamRemoteCatalogBrowser(network);

/** Without the proxying fetch: the film database lets pages in directly. */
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

// The library lies below and can't import the service, which it needs to copy a category to the favourites.
provideCatalogMaterialization(appCatalogServices.appCatalogMaterializationService);
