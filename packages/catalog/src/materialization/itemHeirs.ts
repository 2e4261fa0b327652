import { type ContentType, createLock, handOnLocks, type Lock, type Provider } from '@qelvo/library';
import { runInSlices } from '../foundations/slices';
import { type CatalogItem, fetchAllItems } from './catalogItems';
import type { MaterializationContext } from './context';

function* findAlike(
  items: readonly CatalogItem[],
  { traits }: Lock,
  isInPlace: (item: CatalogItem) => boolean,
) {
  const alike: CatalogItem[] = [];
  for (const item of items) {
    if (isInPlace(item) && createLock(item).traits.some((trait) => traits.includes(trait))) alike.push(item);
    yield;
  }
  return alike;
}

/**
 * An entry of an M3U list gets another id with its title or its address, while a panel numbers its items. Makes what
 * hands the lock of a lost entry on to the new ones in its playlist that have its name or its address. It comes before
 * the library is written to: what is stored was listed beside the locked entry, and never inherits.
 */
export const createItemHeirs =
  ({ database, resolveBrowser }: MaterializationContext) =>
  async (provider: Provider, type: ContentType): Promise<void> => {
    const prefix = `m3u:${provider.id}:${type}:`;
    const locks = (await database.listLocks()).filter(({ id }) => id.startsWith(prefix));
    if (locks.length === 0) return;
    const collection = type === 'serie' ? database.series : database.assets;
    const items = await fetchAllItems(resolveBrowser(provider), provider, type);
    const listed = new Map(items.map((item) => [item.id, item]));
    const stored = await database.playlists.listByProviderAndType(provider.id, [type]);

    for (const lock of locks) {
      const record = await collection.getById(lock.id);
      const known = record ? createLock(record) : lock;
      const isPlaylistListed = items.some(({ playlistId }) => playlistId === known.playlistId);
      // Where the playlist has gone too, any new one may be in its place.
      const isInPlace = ({ playlistId }: CatalogItem) =>
        isPlaylistListed ? playlistId === known.playlistId : !stored.some(({ id }) => id === playlistId);
      const item = listed.get(lock.id);
      if (!known.playlistId || (item && isInPlace(item))) continue;
      const heirs: CatalogItem[] = [];
      for (const alike of await runInSlices(findAlike(items, known, isInPlace))) {
        if (!(await collection.getById(alike.id))) heirs.push(alike);
      }
      await database.changeLocks((current) => handOnLocks(current, [lock.id], heirs));
    }
  };
