import type { LibraryDatabase, Provider } from '@qelvo/library';
import type { CatalogBrowser } from '../contracts';
import type { createLockKeeper } from './locks';
import type { Markers } from './markers';

/** What every part of the materialization service works with. */
export interface MaterializationContext {
  readonly database: LibraryDatabase;
  readonly markers: Markers;
  readonly keepLocks: ReturnType<typeof createLockKeeper>;
  readonly resolveBrowser: (provider: Provider) => CatalogBrowser;
}
