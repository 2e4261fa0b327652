import { createJsonLibraryDatabase } from '../create-library';
import { createObjectDatabaseStorageAdapter } from '../storage/object-database-adapter';
import { libraryContract } from './library-contract';

/** The answers to every case of the contract, each from a library of its own in the page's object database. */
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
