import {
  type CatalogItem,
  type ContentType,
  createItemStore,
  createLock,
  handOnLocks,
  type Lock,
  type Provider,
} from '@qelvo/library';
import { runInSlices } from '../foundations/slices';
import { fetchAllItems } from './catalogItems';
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
 * An M3U entry gets another id when its title or URL changes. The returned function moves the lock of such an
 * entry to its new id, and must run before the new entries are stored.
 */
export const createItemHeirs =
  ({ database, resolveBrowser }: MaterializationContext) =>
  async (provider: Provider, type: ContentType): Promise<void> => {
    const prefix = `m3u:${provider.id}:${type}:`;
    const locks = (await database.listLocks()).filter(({ id }) => id.startsWith(prefix));
    if (locks.length === 0) return;
    const store = createItemStore(database);
    const items = await fetchAllItems(resolveBrowser(provider), provider, type);
    const lockedIds = new Set(locks.map(({ id }) => id));
    const listed = new Map(items.filter(({ id }) => lockedIds.has(id)).map((item) => [item.id, item]));
    const stored = await database.playlists.listByProviderAndType(provider.id, [type]);

    for (const lock of locks) {
      const record = await store.get(lock.id);
      const known = record ? createLock(record) : lock;
      const item = listed.get(lock.id);
      if (!known.playlistId || item?.playlistId === known.playlistId) continue;
      const isPlaylistListed = items.some(({ playlistId }) => playlistId === known.playlistId);
      // If the provider no longer lists the playlist of the locked entry, the entry may now be in any new
      // playlist.
      const isInPlace = ({ playlistId }: CatalogItem) =>
        isPlaylistListed ? playlistId === known.playlistId : !stored.some(({ id }) => id === playlistId);
      if (item && isInPlace(item)) continue;
      const heirs: CatalogItem[] = [];
      for (const alike of await runInSlices(findAlike(items, known, isInPlace))) {
        if (!(await store.get(alike.id))) heirs.push(alike);
      }
      await database.changeLocks((current) => handOnLocks(current, [lock.id], heirs));
    }
  };
