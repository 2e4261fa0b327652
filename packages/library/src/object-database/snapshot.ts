import { runTransaction } from '../indexed-db';
import { sortAssets, sortGuides, sortPlaylists, sortProviders, sortSeries } from '../ordering';
import type { LibrarySnapshot } from '../records';
import { forgetLocks } from './locks';
import { readAllByStore } from './reads';
import {
  type AssetRow,
  fromAssetRow,
  fromGuideRow,
  fromPlaylistRow,
  fromProviderRow,
  fromSeriesRow,
  type GuideRow,
  type PlaylistRow,
  type ProviderRow,
  type SeriesRow,
  toAssetRow,
  toGuideRow,
  toPlaylistRow,
  toProviderRow,
  toSeriesRow,
} from './rows';
import { type RecordStoreName, recordStores } from './schema';
import { bulkPutRows, runWrite } from './writes';

export async function readSnapshot(database: IDBDatabase): Promise<LibrarySnapshot> {
  return runTransaction(database, recordStores, 'readonly', async (transaction) => {
    const readAll = <Row>(name: RecordStoreName) => readAllByStore<Row>(transaction.objectStore(name));
    const [providers, playlists, assets, series, guides] = await Promise.all([
      readAll<ProviderRow>('providers'),
      readAll<PlaylistRow>('playlists'),
      readAll<AssetRow>('assets'),
      readAll<SeriesRow>('series'),
      readAll<GuideRow>('guides'),
    ]);
    return {
      providers: sortProviders(providers.map(fromProviderRow)),
      playlists: sortPlaylists(playlists.map(fromPlaylistRow)),
      assets: sortAssets(assets.map(fromAssetRow)),
      series: sortSeries(series.map(fromSeriesRow)),
      guides: sortGuides(guides.map(fromGuideRow)),
    };
  });
}

/** Replaces the whole library, or leaves it as it was. */
export function clearAndImportSnapshot(database: IDBDatabase, snapshot: LibrarySnapshot): Promise<void> {
  return runWrite(database, recordStores, async (transaction) => {
    forgetLocks(transaction);
    for (const name of recordStores) transaction.objectStore(name).clear();
    await bulkPutRows(transaction.objectStore('providers'), snapshot.providers, toProviderRow);
    await bulkPutRows(transaction.objectStore('playlists'), snapshot.playlists, toPlaylistRow);
    await bulkPutRows(transaction.objectStore('assets'), snapshot.assets, toAssetRow);
    await bulkPutRows(transaction.objectStore('series'), snapshot.series, toSeriesRow);
    await bulkPutRows(transaction.objectStore('guides'), snapshot.guides, toGuideRow);
  });
}
