import type { LibraryDatabase } from './database';
import { defaultStorageOptions } from './keyValue/keys';
import { createJsonKeyValueLibraryDatabase } from './keyValue/library';
import type { KeyValueLibraryOptions } from './keyValue/state';
import {
  createObjectDatabaseLibraryDatabase,
  type ObjectDatabaseLibraryOptions,
} from './objectDatabase/library';

type JsonLibraryOptions = KeyValueLibraryOptions &
  Pick<ObjectDatabaseLibraryOptions, 'objectDatabaseFactory' | 'objectDatabaseName'>;

/**
 * Keeps the library in IndexedDB if `adapter.kind` says that the platform has it. Otherwise the adapter
 * stores all records of a kind, such as all series, in one JSON text.
 */
export function createJsonLibraryDatabase(options: JsonLibraryOptions): LibraryDatabase {
  const storage = { ...defaultStorageOptions, ...options.storage };
  const createKeyValueLayout = () => createJsonKeyValueLibraryDatabase({ ...options, storage });
  if (options.adapter.kind !== 'object-database') return createKeyValueLayout();
  return createObjectDatabaseLibraryDatabase({
    ...options,
    storage,
    fallbackDatabaseFactory: createKeyValueLayout,
  });
}
