import type { CatalogItem } from '@qelvo/catalog';
import { warn } from '@qelvo/common';
import {
  type ContentType,
  cloneAssetIntoPlaylist,
  cloneSeriesIntoPlaylist,
  createFavoritePlaylistService,
  createOperationLock,
  isSeriesRecord,
  type LibraryDatabase,
  type PlaylistMaterialization,
} from '@qelvo/library';
import { leaveLocks, removeStoredPlaylist, setProtection, waitForFirstWrite } from '@qelvo/shell';
import { type Ids, resolveOrderChanges } from './order';
import { createStoredItems } from './storedItems';

/** The playlists that are listed together, and so share one order. */
export type PlaylistGroup = 'favorites' | { readonly providerId: string; readonly type: ContentType };

/**
 * Changes stored records. The functions take ids and read the records again, because a screen's records may
 * be out of date.
 */
export interface LibraryWrites {
  /** `change` gets the record as it is stored now. If it returns the same object, nothing is written. */
  patchItems(playlistId: string, ids: Ids, change: (stored: CatalogItem) => CatalogItem): Promise<void>;
  /** Stores `shown` as the new order of these items. All other items of the playlist keep their places. */
  orderItems(playlistId: string, shown: Ids): Promise<void>;
  /**
   * Stores the order of a list that was sorted, for example by name, until the person moved an item. `shown`
   * holds all items that are loaded, and those that aren't come after them.
   */
  putItemsFirst(playlistId: string, shown: Ids): Promise<void>;
  removeItems(playlistId: string, ids: Ids): Promise<void>;
  /**
   * Copies the items into another playlist. If the library holds none of them, `shown` is copied instead, for
   * example a title from the history.
   */
  copyItems(playlistId: string, ids: Ids, targetPlaylistId: string, shown?: CatalogItem): Promise<void>;
  lockItems(playlistId: string, ids: Ids, isProtected: boolean): Promise<void>;

  orderPlaylists(group: PlaylistGroup, shown: Ids): Promise<void>;
  /**
   * If the person has created the playlist, its items are removed too. Otherwise they stay in the library,
   * and are locked if the playlist was locked.
   */
  removePlaylist(playlistId: string): Promise<void>;
  /** Copies a provider's playlist into a new favourite playlist. */
  copyPlaylist(playlistId: string): Promise<void>;
  /** Unlocking the playlist also unlocks its items. Locking it sets no locks on the items. */
  lockPlaylist(playlistId: string, isProtected: boolean): Promise<void>;

  /** Resolves when the writes that are already queued have ended. */
  whenIdle(): Promise<void>;
  /** Calls `listener` after each write, because items and counts that were read before may be out of date. */
  onWritten(listener: (playlistId: string) => void): () => void;
}

interface LibraryWritesOptions {
  readonly library: LibraryDatabase;
  readonly catalog: PlaylistMaterialization;
}

export function createLibraryWrites({ library, catalog }: LibraryWritesOptions): LibraryWrites {
  const { playlists } = library;
  const items = createStoredItems(library);
  const favorites = createFavoritePlaylistService(library);
  favorites.provideCatalogMaterialization(catalog);
  // The library can't read and write a record in one step, so without this queue one edit could undo another.
  const queue = createOperationLock();
  const listeners = new Set<(playlistId: string) => void>();

  async function edit(playlistId: string, write: () => Promise<unknown>, writtenId = playlistId) {
    await waitForFirstWrite(playlistId, library, catalog);
    try {
      await queue.runLocked(write);
    } finally {
      // Also after a failure, because some records may have been written.
      for (const listener of listeners) listener(writtenId);
    }
  }

  /**
   * If the library holds none of the items, returns `shown`. Without `shown` it throws, because locking or
   * copying nothing must not look like success.
   */
  async function readSome(ids: Ids, shown?: CatalogItem) {
    const found = await items.read(ids);
    if (found.length === 0 && shown) return [shown];
    if (found.length === 0 && ids.length > 0) throw new Error('None of the items is in the library.');
    return found;
  }

  return {
    patchItems: (playlistId, ids, change) =>
      edit(playlistId, async () => {
        const changed = (await items.read(ids)).flatMap((stored) => {
          const next = change(stored);
          return next === stored ? [] : next;
        });
        await items.write(changed);
      }),

    orderItems: (playlistId, shown) =>
      edit(playlistId, async () =>
        items.write(await resolveOrderChanges((page) => items.list(playlistId, page), shown)),
      ),

    putItemsFirst: (playlistId, shown) =>
      edit(playlistId, async () => {
        const [first] = await items.list(playlistId, { limit: 1 });
        const records = await items.read(shown);
        // These `sort` numbers are below the lowest one in the playlist, so no other record has to be
        // written.
        const start = (first?.sort ?? 0) - records.length;
        await items.write(records.map((record, index) => ({ ...record, sort: start + index })));
      }),

    async removeItems(playlistId, ids) {
      await edit(playlistId, async () => items.remove(await items.read(ids)));
      // If a deleted item was locked, `leaveLocks` gives its copies locks of their own. The person needn't
      // wait for this, because the deleted item's lock stays stored and protects the copies until then.
      queue
        .runLocked(() => leaveLocks(ids, library))
        .catch((error: unknown) => warn('[browse] copies got no locks of their own', error));
    },

    copyItems: (playlistId, ids, targetId, shown) =>
      edit(
        playlistId,
        async () => {
          const copies = (await readSome(ids, shown)).map((item, index) => {
            const copy = isSeriesRecord(item)
              ? cloneSeriesIntoPlaylist(item, targetId)
              : cloneAssetIntoPlaylist(item, targetId);
            // `sort` is the time of copying, which may be the same for several copies.
            return { ...copy, sort: copy.sort + index };
          });
          await items.write(copies);
        },
        targetId,
      ),

    lockItems: (playlistId, ids, isProtected) =>
      edit(playlistId, async () => {
        const storedIds = (await readSome(ids)).map(({ id }) => id);
        await setProtection(storedIds, isProtected, library);
      }),

    orderPlaylists: (group, shown) =>
      queue.runLocked(async () => {
        const changed = await resolveOrderChanges(
          (page) =>
            group === 'favorites'
              ? playlists.listFavorites(null, page)
              : playlists.listByProviderAndType(group.providerId, [group.type], page),
          shown,
        );
        if (changed.length > 0) await playlists.upsertMany(changed);
      }),

    removePlaylist: (playlistId) => edit(playlistId, () => removeStoredPlaylist(playlistId, library)),

    // Copying can take long when the provider is slow, so it uses `runRead`, which doesn't make writes wait.
    // Copying only adds records, so it can't overwrite what another edit writes at the same time.
    copyPlaylist: (playlistId) =>
      queue.runRead(async () => {
        const playlist = await playlists.getById(playlistId);
        if (playlist && !playlist.isFavorite) await favorites.copyPlaylistSnapshotToFavorites(playlist);
      }),

    lockPlaylist: (playlistId, isProtected) =>
      edit(playlistId, () => setProtection([playlistId], isProtected, library)),

    whenIdle: () => queue.runRead(() => Promise.resolve()),

    onWritten(listener) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}
