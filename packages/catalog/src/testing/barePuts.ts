const resultOf = <Result>(request: IDBRequest<Result>) =>
  new Promise<Result>((resolve, reject) => {
    request.onsuccess = () => resolve(request.result);
    request.onerror = () => reject(request.error);
  });

const storeNames = ['playlists', 'assets', 'series'];

async function readStore(store: IDBObjectStore) {
  const indexes = [...store.indexNames].map((name) => ({ name, keyPath: store.index(name).keyPath }));
  return { name: store.name, keyPath: store.keyPath, indexes, rows: await resultOf(store.getAll()) };
}

/**
 * Returns the milliseconds that IndexedDB alone takes to put a library's rows into new stores with the same
 * indexes.
 */
export async function measureBarePuts(libraryName: string): Promise<number> {
  const library = await resultOf(indexedDB.open(libraryName));
  const reading = library.transaction(storeNames);
  const stores = await Promise.all(storeNames.map((name) => readStore(reading.objectStore(name))));
  library.close();

  const opening = indexedDB.open(`${libraryName}-bare`);
  opening.onupgradeneeded = () => {
    for (const { name, keyPath, indexes } of stores) {
      const store = opening.result.createObjectStore(name, { keyPath });
      for (const index of indexes) store.createIndex(index.name, index.keyPath);
    }
  };
  const copy = await resultOf(opening);

  const start = performance.now();
  const writing = copy.transaction(storeNames, 'readwrite');
  for (const { name, rows } of stores) {
    const store = writing.objectStore(name);
    for (const row of rows) store.put(row);
  }
  await new Promise((resolve, reject) => {
    writing.oncomplete = resolve;
    writing.onabort = () => reject(writing.error);
  });
  copy.close();
  return performance.now() - start;
}
