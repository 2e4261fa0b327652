import { createJsonLibraryDatabase } from '../createLibrary';
import { createObjectDatabaseStorageAdapter } from '../storage/objectDatabaseAdapter';
import { libraryContract } from './libraryContract';

/** Runs all cases of `libraryContract`, each with a new library in the browser's IndexedDB. */
export default async function runContract(): Promise<unknown[]> {
  const answers = [];
  for (const [position, { run }] of libraryContract.entries()) {
    const library = createJsonLibraryDatabase({
      adapter: createObjectDatabaseStorageAdapter({ databaseName: `storage-${position}` }),
      objectDatabaseName: `library-${position}`,
    });
    answers.push({ layout: await library.getLayout(), answer: await run(library) });
  }
  return answers;
}
