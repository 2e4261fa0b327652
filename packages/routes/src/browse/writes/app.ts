import { appCatalogMaterializationService } from '@qelvo/catalog';
import { appLibraryDatabase } from '@qelvo/library';
import { createLibraryWrites } from './libraryWrites';

/** One for all screens: a write goes on after its screen has gone, and all of them take turns. */
export const appLibraryWrites = createLibraryWrites({
  library: appLibraryDatabase,
  catalog: appCatalogMaterializationService,
});
