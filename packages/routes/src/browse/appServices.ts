import {
  appCatalogMaterializationService,
  appM3uCachedCatalogBrowser,
  appXtreamGuideBrowser,
  appXtreamRemoteCatalogBrowser,
} from '@qelvo/catalog';
import {
  appLibraryDatabase,
  appStorageAdapter,
  appUserStateStore,
  contentTypes,
  ensureDefaultFavoritePlaylists,
} from '@qelvo/library';
import type { BrowseServices } from './contracts';
import { onListsOutdated } from './flow/shellLink';
import { createListMemory } from './lists/listMemory';
import { appFilmDatabase } from './tmdb/app';
import { appLibraryWrites } from './writes/app';

// The library changes also while no browse screen is in view.
const memory = createListMemory();
appLibraryWrites.onWritten(memory.forgetPlaylist);
onListsOutdated(memory.forgetAll);

export const appBrowseServices: BrowseServices = {
  library: appLibraryDatabase,
  catalog: appCatalogMaterializationService,
  userState: appUserStateStore,
  storage: appStorageAdapter,
  writes: appLibraryWrites,
  memory,
  filmDatabase: appFilmDatabase,
  ensureDefaultFavoritePlaylists,

  async refetchCategories(provider) {
    const browser = provider.isXtream ? appXtreamRemoteCatalogBrowser : appM3uCachedCatalogBrowser;
    appXtreamGuideBrowser.clearCache();
    await browser.clearCache({ providerId: provider.id });
    await Promise.all(contentTypes.map((type) => browser.listPlaylists(provider, type)));
  },
};
