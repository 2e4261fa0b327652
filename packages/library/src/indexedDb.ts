/**
 * These functions offer IndexedDB with promises. Inside a transaction, await only its own requests, or it
 * commits too early.
 */

const facility = 'IndexedDB';

const resolveObjectDatabaseFactory = (factory?: IDBFactory): IDBFactory => {
  const resolved = factory ?? globalThis.indexedDB;
  if (!resolved) throw new Error(`${facility} is unavailable.`);
  return resolved;
};

interface OpeningOptions {
  readonly factory?: IDBFactory;
  readonly name: string;
  readonly version: number;
  /**
   * Called when the browser has replaced damaged database files by empty ones. Only the first database that
   * is opened after a start of the app gets this call.
   */
  readonly onDataLoss?: () => void;
}

/** Opens a database. If the stored version is lower than `version`, `upgrade` runs first. */
export function openDatabase(
  options: OpeningOptions,
  upgrade: (database: IDBDatabase, transaction: IDBTransaction, oldVersion: number) => Promise<void> | void,
): Promise<IDBDatabase> {
  return new Promise((resolve, reject) => {
    const request = resolveObjectDatabaseFactory(options.factory).open(options.name, options.version);
    request.onupgradeneeded = async (event) => {
      const { transaction } = request;
      // `dataLoss` exists only in Chromium, and TypeScript's types lack it.
      if ('dataLoss' in event && event.dataLoss !== 'none') options.onDataLoss?.();
      try {
        if (!transaction) throw new Error(`${facility} upgrade transaction is unavailable.`);
        await upgrade(request.result, transaction, event.oldVersion);
      } catch (error) {
        reject(error);
        abortQuietly(transaction);
      }
    };
    request.onsuccess = () => resolve(request.result);
    request.onerror = () =>
      reject(request.error ?? new Error(`Failed to open ${facility} library database.`));
  });
}

export function requestToPromise<T>(request: IDBRequest<T>): Promise<T> {
  return new Promise((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error ?? new Error(`${facility} request failed.`));
  });
}

/** Resolves once the transaction has committed. When anything fails, none of its changes are kept. */
export async function runTransaction<T>(
  database: IDBDatabase,
  stores: readonly string[],
  mode: 'readonly' | 'readwrite',
  operation: (transaction: IDBTransaction) => Promise<T>,
): Promise<T> {
  const transaction = database.transaction(stores, mode);
  const committed = new Promise<void>((resolve, reject) => {
    transaction.oncomplete = () => resolve();
    transaction.onabort = () => reject(transaction.error ?? new Error(`${facility} transaction aborted.`));
  });
  // The error of `operation` is thrown below. Without this line, `committed` would also be reported as an
  // unhandled rejection.
  committed.catch(() => undefined);
  try {
    const result = await operation(transaction);
    await committed;
    return result;
  } catch (error) {
    abortQuietly(transaction);
    // A request that was cut off by an abort only reports the abort; `transaction.error` holds the cause.
    throw transaction.error ?? error;
  }
}

function abortQuietly(transaction: IDBTransaction | null): void {
  try {
    transaction?.abort();
  } catch {
    // The transaction has already ended.
  }
}
