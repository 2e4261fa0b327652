/*
 * Picks the library's storage layout from the adapter's `kind` and hands the same merged storage
 * settings to whichever layout is built.
 */
import type { LibraryDatabase } from './database';
import { defaultStorageOptions } from './key-value/keys';
import { createJsonKeyValueLibraryDatabase } from './key-value/library';
import type { KeyValueLibraryOptions } from './key-value/state';
import {
  createObjectDatabaseLibraryDatabase,
  type ObjectDatabaseLibraryOptions,
} from './object-database/library';

type JsonLibraryOptions = KeyValueLibraryOptions &
  Pick<ObjectDatabaseLibraryOptions, 'objectDatabaseFactory' | 'objectDatabaseName'>;

/** Keeps the library in the object database where the platform has one, else as texts in the adapter. */
export function createJsonLibraryDatabase(options: JsonLibraryOptions): LibraryDatabase {
  // Fields given by the caller replace the defaults; those left out keep them.
  const storage = { ...defaultStorageOptions, ...options.storage };
  // A function, so that with an object database the key-value layout is created only if the
  // fallback is called for.
  const createKeyValueLayout = () => createJsonKeyValueLibraryDatabase({ ...options, storage });
  if (options.adapter.kind !== 'object-database') return createKeyValueLayout();
  return createObjectDatabaseLibraryDatabase({
    ...options,
    storage,
    fallbackDatabaseFactory: createKeyValueLayout,
  });
}
