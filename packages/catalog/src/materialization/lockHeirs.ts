import { warn } from '@qelvo/common';
import {
  type CatalogItem,
  type ContentType,
  createItemStore,
  createLock,
  handOnLocks,
  type Playlist,
  type Provider,
} from '@qelvo/library';
import { buildProviderWidePlaylistId } from '../foundations/identifiers';
import { fetchAllItems } from './catalogItems';
import type { MaterializationContext } from './context';
import { createItemHeirs } from './itemHeirs';

/**
 * A provider may rename a locked category, or list its items without a category. The returned function moves
 * the lock to the playlists that replace the category.
 */
export const createLockHeirs = (context: MaterializationContext) => {
  const { database, resolveBrowser } = context;
  const store = createItemStore(database);
  const handOnItemLocks = createItemHeirs(context);

  /**
   * `lost` are locked playlists that the provider no longer lists. Returns the ids of the playlists that may
   * hold their items now, or null when the provider's items can't be loaded.
   */
  async function findHolders(provider: Provider, type: ContentType, lost: readonly Playlist[]) {
    const lists = await Promise.all(lost.map((playlist) => store.list(playlist)));
    // If a lost playlist was never opened, the library holds none of its items. Then any of the provider's
    // items may have been in it.
    const isUnknown = lists.some((items) => items.length === 0);
    const traits = new Set(lists.flat().flatMap((item) => createLock(item).traits));
    const isSuspect = (item: CatalogItem) =>
      isUnknown || createLock(item).traits.some((each) => traits.has(each));
    const items = await fetchAllItems(resolveBrowser(provider), provider, type).catch((error: unknown) => {
      warn('[catalog] the items of a lost locked category were not found', error);
      return [];
    });
    return items.length > 0 ? new Set(items.filter(isSuspect).map(({ playlistId }) => playlistId)) : null;
  }

  /**
   * If the provider's items don't show which new category replaces a locked one, all new categories are
   * locked.
   */
  return async (
    provider: Provider,
    type: ContentType,
    listCategories: () => Promise<readonly Playlist[]>,
  ) => {
    await handOnItemLocks(provider, type);
    const providerWideId = buildProviderWidePlaylistId(provider.id, type);
    const stored = await database.playlists.listByProviderAndType(provider.id, [type]);
    const locked = stored.filter(
      ({ id, isProtected, isFavorite }) => isProtected && !isFavorite && id !== providerWideId,
    );
    if (locked.length === 0) return;
    const listedIds = new Set((await listCategories()).map(({ id }) => id));
    const lost = locked.filter(({ id }) => !listedIds.has(id));
    if (lost.length === 0) return;

    const storedIds = new Set(stored.map(({ id }) => id));
    const candidates = [...listedIds].filter((id) => !storedIds.has(id)).concat(providerWideId);
    const holders = await findHolders(provider, type, lost);
    const heirs = candidates.filter((id) => holders?.has(id) ?? true).map((id) => ({ id }));
    const lostIds = lost.map(({ id }) => id);
    await database.changeLocks((locks) => handOnLocks(locks, lostIds, heirs));
  };
};
