import { appCatalogMaterializationService, appXtreamGuideBrowser } from '@qelvo/catalog';
import { appLibraryDatabase, appLibraryWrites, appStorageAdapter, appUserStateStore } from '@qelvo/library';
import type { BrowseServices } from './contracts';
import { onListsOutdated } from './flow/shellLink';
import { createListMemory } from './lists/listMemory';
import { appFilmDatabase } from './tmdb/app';

// These listeners live as long as the app: the library also changes while no browse screen is open.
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
  guides: appXtreamGuideBrowser,
  forgetGuides: () => appXtreamGuideBrowser.clearCache(),
};
