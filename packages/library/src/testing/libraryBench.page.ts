import { createJsonLibraryDatabase } from '../createLibrary';
import { openDatabase, requestToPromise } from '../indexedDb';
import { toAssetRow } from '../objectDatabase/rows';
import { objectStoreSchemaVersion, upgradeLibrary } from '../objectDatabase/schema';
import { createObjectDatabaseStorageAdapter } from '../storage/objectDatabaseAdapter';
import { createAsset } from './records';

const playlistSize = 200;
const pageSize = 18;

const createAssets = (count: number) =>
  Array.from({ length: count }, (_, position) => {
    const id = `xtream:provider:live:stream:${position}`;
    return createAsset({
      id,
      name: `${position % 100 ? 'Channel' : 'World News'} ${position} HD`,
      sort: position + 1,
      addedAt: 1_700_000_000 + ((position * 7919) % 1_000_000),
      iconUrl: `http://panel.example/logos/${position}.png`,
      xmltvChannelId: `http://panel.example/player_api.php?action=get_short_epg&stream_id=${position}`,
      playlistId: `xtream:provider:live:category:${position % Math.ceil(count / playlistSize)}`,
    });
  });

async function timed(operation: () => Promise<unknown>): Promise<number> {
  const start = performance.now();
  await operation();
  return Math.round((performance.now() - start) * 10) / 10;
}

async function median(operation: () => Promise<unknown>, times = 21): Promise<number> {
  const durations: number[] = [];
  for (let run = 0; run < times; run += 1) durations.push(await timed(operation));
  return durations.sort((left, right) => left - right)[Math.floor(times / 2)] ?? 0;
}

const createLibrary = (name: string) =>
  createJsonLibraryDatabase({
    adapter: createObjectDatabaseStorageAdapter({ databaseName: `${name}-storage` }),
    objectDatabaseName: name,
  });

/** The platform alone: rows made before, put at once, into the same indexes. */
async function putBarely(name: string, rows: readonly object[]): Promise<void> {
  const database = await openDatabase({ name, version: objectStoreSchemaVersion }, upgradeLibrary);
  const transaction = database.transaction('assets', 'readwrite');
  const store = transaction.objectStore('assets');
  for (const row of rows) store.put(row);
  await new Promise((resolve, reject) => {
    transaction.oncomplete = resolve;
    transaction.onabort = () => reject(transaction.error);
  });
  database.close();
}

async function walkBarely(name: string): Promise<void> {
  const database = await openDatabase({ name, version: objectStoreSchemaVersion }, upgradeLibrary);
  const request = database.transaction('assets').objectStore('assets').index('by-sort').openCursor();
  for (let cursor = await requestToPromise(request); cursor; cursor = await requestToPromise(request)) {
    cursor.continue();
  }
  database.close();
}

/** Milliseconds for each operation, over libraries of the given sizes. */
export default async function measureLibrary(sizes: readonly number[]) {
  const results = [];
  for (const size of sizes) {
    const assets = createAssets(size);
    const rows = assets.map(toAssetRow);
    const name = `library-${size}`;
    const library = createLibrary(name);
    await library.providers.count();

    const barePuts = await timed(() => putBarely(`bare-${size}`, rows));
    const write = await timed(() => library.libraryStore.upsertAssets(assets));
    const writeAgain = await timed(() =>
      library.libraryStore.replaceAssetsForProviderAndType('p1', 'live', assets),
    );
    const playlistId = assets[0]?.playlistId ?? '';
    const page = (sortOption: 'name-asc' | 'added-desc') =>
      median(() => library.assets.listByPlaylist(playlistId, { sortOption, limit: pageSize }));
    results.push({
      assets: size,
      barePuts,
      write,
      writeAgain,
      pageByName: await page('name-asc'),
      pageByAdded: await page('added-desc'),
      bareWalk: await median(() => walkBarely(name), 3),
      // Nothing has this name, so that the whole library is searched.
      search: await timed(() => library.assets.search('nowhere', { limit: pageSize })),
      searchAgain: await median(() => library.assets.search('nowhere else', { limit: pageSize })),
      firstMatches: await median(() => library.assets.search('news', { limit: pageSize })),
    });
  }
  return results;
}
