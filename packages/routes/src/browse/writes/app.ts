import { appCatalogMaterializationService } from '@qelvo/catalog';
import { appLibraryDatabase } from '@qelvo/library';
import { createLibraryWrites } from './libraryWrites';

/** All screens share this object, so that its writes run one at a time and continue when a screen closes. */
export const appLibraryWrites = createLibraryWrites({
  library: appLibraryDatabase,
  catalog: appCatalogMaterializationService,
});
