import { appLibraryDatabase } from '../app';
import { createAsset } from './records';

const storedCount = 300;
const replacementCount = 30_000;

const createAssets = (count: number, name: string) =>
  Array.from({ length: count }, (_, position) => createAsset({ id: `${name}-${position}`, name }));

/** Replaces a playlist by a far longer one. Logs "under way" when a tenth of the new rows is written. */
async function replacePlaylist(): Promise<void> {
  await appLibraryDatabase.assets.upsertMany(createAssets(storedCount, 'before'));
  const { put } = IDBObjectStore.prototype;
  let rows = 0;
  IDBObjectStore.prototype.put = function (...input) {
    rows += 1;
    if (rows === replacementCount / 10) console.log('under way');
    return put.apply(this, input);
  };
  const assets = createAssets(replacementCount, 'after');
  await appLibraryDatabase.libraryStore.replaceAssetsForPlaylist('list', 'live', assets);
  console.log('done');
}

/**
 * Counts the assets in two ways: `before` and `all` come from the rows, and `found` from searches by name.
 */
async function countAssets() {
  const assets = await appLibraryDatabase.assets.listByPlaylist('list');
  const countFound = (query: string) => appLibraryDatabase.assets.countByPlaylist('list', 'live', { query });
  return {
    before: assets.filter(({ name }) => name === 'before').length,
    all: assets.length,
    found: [await countFound('before'), await countFound('after')],
  };
}

export default (step: 'replace' | 'count') => (step === 'replace' ? replacePlaylist() : countAssets());
