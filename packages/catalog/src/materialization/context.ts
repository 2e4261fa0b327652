import type { LibraryDatabase, Provider } from '@qelvo/library';
import type { CatalogBrowser } from '../contracts';
import type { createLockKeeper } from './locks';
import type { Markers } from './markers';

/** The database and the functions that the modules in this folder share. */
export interface MaterializationContext {
  readonly database: LibraryDatabase;
  readonly markers: Markers;
  readonly keepLocks: ReturnType<typeof createLockKeeper>;
  readonly resolveBrowser: (provider: Provider) => CatalogBrowser;
  /** The running syncs, each with the id of its provider. */
  readonly runningSyncs: Map<Promise<unknown>, string>;
  /** To be called after a provider's playlists have been stored. */
  readonly announcePlaylists: () => void;
}
