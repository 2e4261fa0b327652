import type { CatalogItem } from '@qelvo/catalog';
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
 * Every change that browsing makes to a stored record. Callers hand in ids, never records: those in memory are
 * old. What is gone meanwhile is skipped. A write that fails rejects, and the caller says so.
 */
export interface LibraryWrites {
  /** `change` gets the record as it is stored now; handing back the same one writes nothing. */
  patchItems(playlistId: string, ids: Ids, change: (stored: CatalogItem) => CatalogItem): Promise<void>;
  /** `shown` may be any part of the playlist; the other items stay where they are. */
  orderItems(playlistId: string, shown: Ids): Promise<void>;
  /** For a list that was shown in another order than its own: the other items follow what was shown. */
  putItemsFirst(playlistId: string, shown: Ids): Promise<void>;
  removeItems(playlistId: string, ids: Ids): Promise<void>;
  /**
   * A series is copied without episodes: it fetches those of its source when it is opened. `shown` is copied as it
   * is where the library holds none of the ids, as after a refresh a title of the history.
   */
  copyItems(playlistId: string, ids: Ids, targetPlaylistId: string, shown?: CatalogItem): Promise<void>;
  lockItems(playlistId: string, ids: Ids, isProtected: boolean): Promise<void>;

  orderPlaylists(group: PlaylistGroup, shown: Ids): Promise<void>;
  /** A provider's items stay in the library and take over its lock; the copies of the person's own list go. */
  removePlaylist(playlistId: string): Promise<void>;
  /** Makes a new favourite playlist of a provider's. */
  copyPlaylist(playlistId: string): Promise<void>;
  /** Unlocking also clears the locks of its items; locking doesn't set them. */
  lockPlaylist(playlistId: string, isProtected: boolean): Promise<void>;

  /** Resolves when the writes that have their turn by now have ended. */
  whenIdle(): Promise<void>;
  /** Tells whoever remembers a playlist's items or their count that they are out of date. */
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
  // The library has no step that reads and writes at once: without turns, one edit would undo another.
  const queue = createOperationLock();
  const listeners = new Set<(playlistId: string) => void>();

  async function edit(playlistId: string, write: () => Promise<unknown>, writtenId = playlistId) {
    await waitForFirstWrite(playlistId, library, catalog);
    try {
      await queue.runLocked(write);
    } finally {
      // Also after a failure: a part of it may have been written.
      for (const listener of listeners) listener(writtenId);
    }
  }

  /** To lock or copy nothing at all must not pass for success. */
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
        // Numbers below the lowest: no other record has to be written.
        const start = (first?.sort ?? 0) - records.length;
        await items.write(records.map((record, index) => ({ ...record, sort: start + index })));
      }),

    removeItems: (playlistId, ids) =>
      edit(playlistId, async () => {
        await items.remove(await items.read(ids));
        await leaveLocks(ids, library);
      }),

    copyItems: (playlistId, ids, targetId, shown) =>
      edit(
        playlistId,
        async () => {
          const copies = (await readSome(ids, shown)).map((item, index) => {
            const copy = isSeriesRecord(item)
              ? cloneSeriesIntoPlaylist(item, targetId)
              : cloneAssetIntoPlaylist(item, targetId);
            // A copy's number is the time it was made, which a whole batch shares.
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

    // Takes no turn: it changes no record, and may have to wait for the provider.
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
