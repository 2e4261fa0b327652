import type { CatalogItem } from '@qelvo/catalog';
import { type Asset, isSeriesRecord, type LibraryDatabase, type LibraryPageOptions } from '@qelvo/library';
import type { Ids } from './order';

/** Each read is a transaction of its own, and starting hundreds at once would block the screen. */
const readsAtOnce = 25;

const idsOf = (items: readonly CatalogItem[]) => items.map(({ id }) => id);
const isAsset = (item: CatalogItem): item is Asset => !isSeriesRecord(item);

/** Reads and writes the library's items by their ids, whether they are series or assets. */
export function createStoredItems({ assets, series, playlists }: LibraryDatabase) {
  const readOne = async (id: string) => (await assets.getById(id)) ?? series.getById(id);

  return {
    /** Returns the items in the order of `ids`, without items that are no longer stored. */
    async read(ids: Ids): Promise<CatalogItem[]> {
      const unique = [...new Set(ids)];
      const found: CatalogItem[] = [];
      for (let start = 0; start < unique.length; start += readsAtOnce) {
        const items = await Promise.all(unique.slice(start, start + readsAtOnce).map(readOne));
        found.push(...items.filter((item) => item !== null));
      }
      return found;
    },

    async list(playlistId: string, page: LibraryPageOptions): Promise<CatalogItem[]> {
      const playlist = await playlists.getById(playlistId);
      return (playlist?.type === 'serie' ? series : assets).listByPlaylist(playlistId, page);
    },

    async write(items: readonly CatalogItem[]): Promise<void> {
      if (items.some(isSeriesRecord)) await series.upsertMany(items.filter(isSeriesRecord));
      if (items.some(isAsset)) await assets.upsertMany(items.filter(isAsset));
    },

    /** Removes the episodes of a series, too. */
    async remove(items: readonly CatalogItem[]): Promise<void> {
      const seriesIds = idsOf(items.filter(isSeriesRecord));
      const assetIds = idsOf(items.filter(isAsset));
      for (const id of seriesIds) assetIds.push(...idsOf(await assets.listEpisodesBySeries(id)));
      if (seriesIds.length > 0) await series.removeMany(seriesIds);
      if (assetIds.length > 0) await assets.removeMany(assetIds);
    },
  };
}
