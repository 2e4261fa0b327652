import type { LibraryDatabase, LibraryPageOptions } from './database';
import { type Asset, type CatalogItem, isSeriesRecord, type Playlist } from './records';
import { resolveTitleId } from './titleIds';

/** Each read is a transaction of its own, and starting hundreds at once would block the screen. */
const readsAtOnce = 25;

export const isAssetRecord = (item: CatalogItem): item is Asset => !isSeriesRecord(item);

const idsOf = (items: readonly CatalogItem[]) => items.map(({ id }) => id);

/** Calls `read` for each id, and returns all items that it finds. */
async function readEach(
  ids: readonly string[],
  read: (id: string) => Promise<readonly (CatalogItem | null)[]>,
) {
  const unique = [...new Set(ids)];
  const found: CatalogItem[] = [];
  for (let start = 0; start < unique.length; start += readsAtOnce) {
    const items = await Promise.all(unique.slice(start, start + readsAtOnce).map(read));
    found.push(...items.flat().filter((item) => item !== null));
  }
  return found;
}

/** Reads and writes the items of playlists, whether they are series or assets. */
export function createItemStore({ assets, series }: Pick<LibraryDatabase, 'assets' | 'series'>) {
  const get = async (id: string): Promise<CatalogItem | null> =>
    (await assets.getById(id)) ?? series.getById(id);

  return {
    get,

    list: ({ id, type }: Pick<Playlist, 'id' | 'type'>, page?: LibraryPageOptions): Promise<CatalogItem[]> =>
      (type === 'serie' ? series : assets).listByPlaylist(id, page),

    count: ({ id, type }: Pick<Playlist, 'id' | 'type'>, options?: Pick<LibraryPageOptions, 'query'>) =>
      type === 'serie' ? series.countByPlaylist(id, options) : assets.countByPlaylist(id, type, options),

    /** Returns the items in the order of `ids`, without items that are no longer stored. */
    read: (ids: readonly string[]): Promise<CatalogItem[]> => readEach(ids, async (id) => [await get(id)]),

    /** Returns the titles' records in all their playlists. Each id can be that of any record of its title. */
    readTitles: (ids: readonly string[]): Promise<CatalogItem[]> =>
      readEach(ids.map(resolveTitleId), async (id) => {
        const collection = id.includes(':series:') ? series : assets;
        const others = id.startsWith('xtream:') ? await collection.listByIdPrefix(`${id}:`) : [];
        return [await get(id), ...others];
      }),

    async write(items: readonly CatalogItem[]): Promise<void> {
      if (items.some(isSeriesRecord)) await series.upsertMany(items.filter(isSeriesRecord));
      if (items.some(isAssetRecord)) await assets.upsertMany(items.filter(isAssetRecord));
    },

    /** Removes the episodes of a series, too. */
    async remove(items: readonly CatalogItem[]): Promise<void> {
      const seriesIds = idsOf(items.filter(isSeriesRecord));
      const assetIds = idsOf(items.filter(isAssetRecord));
      for (const id of seriesIds) assetIds.push(...idsOf(await assets.listEpisodesBySeries(id)));
      if (seriesIds.length > 0) await series.removeMany(seriesIds);
      if (assetIds.length > 0) await assets.removeMany(assetIds);
    },
  };
}
