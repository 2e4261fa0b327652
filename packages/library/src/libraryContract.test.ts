/*
 * Runs the same contract against both storage layouts, so that callers get equal answers from
 * either.
 */
import { IDBFactory } from 'fake-indexeddb';
import 'fake-indexeddb/auto';
import { describe, expect, it } from 'vitest';
import { createJsonLibraryDatabase } from './createLibrary';
import { createMemoryStorageAdapter } from './storage/memoryAdapter';
import { createObjectDatabaseStorageAdapter } from './storage/objectDatabaseAdapter';
import { libraryContract } from './testing/libraryContract';

const layouts = {
  'object-database': () => {
    // Adapter and library share one factory and thus the same fake databases. A new factory for
    // each call gives every case an empty library.
    const factory = new IDBFactory();
    return createJsonLibraryDatabase({
      adapter: createObjectDatabaseStorageAdapter({ factory }),
      objectDatabaseFactory: factory,
    });
  },
  'key-value': () => createJsonLibraryDatabase({ adapter: createMemoryStorageAdapter() }),
};

describe.each(Object.entries(layouts))('library in the %s layout', (layout, createLibrary) => {
  it.each(libraryContract)('$name', async ({ run, expected }) => {
    const library = createLibrary();
    expect(await run(library)).toEqual(expected);
    // Makes sure that the case really ran in the layout it is listed under.
    expect(await library.getLayout()).toBe(layout);
  });
});
