/*
 * Reads the whole library into one snapshot, and replaces the whole library by one. Each direction
 * uses a single transaction over all record stores, so a snapshot never mixes states from before
 * and after a write, and an import takes effect completely or not at all. Rows are converted on
 * the way by the functions from `rows`.
 */
import { runTransaction } from '../indexedDb';
import { sortAssets, sortGuides, sortPlaylists, sortProviders, sortSeries } from '../ordering';
import type { LibrarySnapshot } from '../records';
import { readChunks } from './chunks';
import { forgetNames } from './names';
import {
  fromAssetRow,
  fromGuideRow,
  fromPlaylistRow,
  fromProviderRow,
  fromSeriesRow,
  toAssetRow,
  toGuideRow,
  toPlaylistRow,
  toProviderRow,
  toSeriesRow,
} from './rows';
import { type RecordStoreName, recordStores } from './schema';
import { bulkPutRows, runWrite } from './writes';

/** Converts the rows chunk by chunk, because converting all of them at once would block the screen. */
async function readRecords<Row, T>(store: IDBObjectStore, fromRow: (row: Row) => T): Promise<T[]> {
  const records: T[] = [];
  for await (const rows of readChunks<Row>(store)) {
    for (const row of rows) records.push(fromRow(row));
  }
  return records;
}

export async function readSnapshot(database: IDBDatabase): Promise<LibrarySnapshot> {
  // The conversion takes place inside the transaction, so nothing in here may wait for anything
  // but the database. Otherwise the transaction would close before the last chunk is read.
  return runTransaction(database, recordStores, 'readonly', async (transaction) => {
    const readAll = <Row, T>(name: RecordStoreName, fromRow: (row: Row) => T) =>
      readRecords(transaction.objectStore(name), fromRow);
    // The stores are read side by side, and the results keep the order of this list.
    const [providers, playlists, assets, series, guides] = await Promise.all([
      readAll('providers', fromProviderRow),
      readAll('playlists', fromPlaylistRow),
      readAll('assets', fromAssetRow),
      readAll('series', fromSeriesRow),
      readAll('guides', fromGuideRow),
    ]);
    return {
      providers: sortProviders(providers),
      playlists: sortPlaylists(playlists),
      assets: sortAssets(assets),
      series: sortSeries(series),
      guides: sortGuides(guides),
    };
  });
}

/** Replaces the whole library. When that fails, the library stays as it was. */
export function clearAndImportSnapshot(database: IDBDatabase, snapshot: LibrarySnapshot): Promise<void> {
  // If a later put fails, the transaction is aborted, which also brings the deleted rows back.
  return runWrite(database, recordStores, async (transaction) => {
    // The deletions aren't awaited. Requests of one transaction run in the order in which they
    // were made, so the new rows below can't be caught by them.
    for (const name of recordStores) {
      // Don't use `clear` here: it removes every index entry one by one, which takes minutes for 100,000
      // rows.
      transaction.objectStore(name).delete(IDBKeyRange.lowerBound(''));
      forgetNames(transaction.objectStore(name));
    }
    // `bulkPutRows` also records locks and names in the meta store, which `runWrite` adds to the
    // transaction.
    await bulkPutRows(transaction.objectStore('providers'), snapshot.providers, toProviderRow);
    await bulkPutRows(transaction.objectStore('playlists'), snapshot.playlists, toPlaylistRow);
    await bulkPutRows(transaction.objectStore('assets'), snapshot.assets, toAssetRow);
    await bulkPutRows(transaction.objectStore('series'), snapshot.series, toSeriesRow);
    await bulkPutRows(transaction.objectStore('guides'), snapshot.guides, toGuideRow);
  });
}
