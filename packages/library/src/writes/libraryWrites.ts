import { warn } from '@qelvo/common';
import { type Locale, resolveTranslator } from '@qelvo/i18n';
import type { LibraryDatabase } from '../database';
import { cloneItemIntoPlaylist } from '../favorites/copies';
import { createItemStore } from '../itemStore';
import { createOperationLock } from '../operationLock';
import type { CatalogItem, ContentType, LibrarySnapshot, Playlist, Provider } from '../records';
import {
  copyIntoNewFavorite,
  fillSeriesSourceContext,
  isDefaultFavorite,
  listOutdatedDefaults,
  removeAllFavorites,
} from './favorites';
import { type Ids, resolveOrderChanges } from './order';
import { leaveLocks, setProtection } from './protection';

/** The playlists that are listed together, and so share one order. */
export type PlaylistGroup = 'favorites' | { readonly providerId: string; readonly type: ContentType };

/** The functions of the catalogue package that edits need. The library package can't import them. */
export interface PlaylistMaterialization {
  ensurePlaylistItems(provider: Provider, playlist: Playlist): Promise<unknown>;
  waitForPlaylistItemsPersistence(provider: Provider, playlist: Playlist): Promise<void>;
}

interface LibraryWritesOptions {
  readonly library: LibraryDatabase;
  /** Without a catalogue, a provider's playlist is copied with only the items that the library holds. */
  getCatalog(): PlaylistMaterialization | undefined;
}

export type LibraryWrites = ReturnType<typeof createLibraryWrites>;

/**
 * Stores what a person changes in playlists and their items. The functions take ids and read the records
 * again, because a screen's records may be out of date.
 */
export function createLibraryWrites({ library, getCatalog }: LibraryWritesOptions) {
  const { playlists, providers, libraryStore } = library;
  const items = createItemStore(library);
  // The library can't read and write a record in one step, so without this queue one edit could undo another.
  const { runLocked } = createOperationLock();
  const listeners = new Set<(playlistId: string) => void>();
  let replacementCount = 0;

  /** A favourite playlist belongs to the person, even if it has a provider's id. */
  const findProvider = async (playlist: Playlist | null) =>
    playlist?.providerId && !playlist.isFavorite ? providers.getById(playlist.providerId) : null;

  /**
   * When a playlist is first opened, its items are written in the background. This write must end before an
   * edit, or it would overwrite the edit.
   */
  async function waitForFirstWrite(playlistId: string) {
    const playlist = await playlists.getById(playlistId);
    const provider = await findProvider(playlist);
    if (playlist && provider) await getCatalog()?.waitForPlaylistItemsPersistence(provider, playlist);
  }

  const tellWritten = (playlistIds: Iterable<string>) => {
    for (const id of playlistIds) for (const listener of listeners) listener(id);
  };

  async function edit(playlistIds: Ids, write: () => Promise<unknown>, writtenIds = playlistIds) {
    await Promise.all(playlistIds.map(waitForFirstWrite));
    try {
      await runLocked(write);
    } finally {
      // The listeners are called after a failure too, because some records may have been written.
      tellWritten(writtenIds);
    }
  }

  /** The titles change in their other playlists, too, so the listeners are called for these as well. */
  async function protect(ids: Ids, isProtected: boolean) {
    const titles = await setProtection(library, ids, isProtected);
    tellWritten(new Set(titles.flatMap(({ playlistId }) => playlistId ?? [])));
    return titles;
  }

  /** Locking or copying nothing must not look like success. */
  function expectSome(found: readonly CatalogItem[], ids: Ids) {
    if (found.length === 0 && ids.length > 0) throw new Error('None of the items is in the library.');
  }

  async function listItems(playlistId: string, page?: { readonly limit?: number }) {
    const playlist = await playlists.getById(playlistId);
    return playlist ? items.list(playlist, page) : [];
  }

  /** Brings the items of a provider's playlist into the library before the playlist is copied. */
  async function ensureSourcePlaylistItemsMaterialized(source: Playlist) {
    const provider = await findProvider(source);
    if (!provider) return;
    try {
      await getCatalog()?.ensurePlaylistItems(provider, source);
      await getCatalog()?.waitForPlaylistItemsPersistence(provider, source);
    } catch (error) {
      // If the provider doesn't answer, the items that the library already holds are copied. If it holds
      // none, copying fails.
      if ((await items.list(source, { limit: 1 })).length === 0) throw error;
      warn('[FavoritesSnapshotCopy] failed to materialize source playlist items', error, {
        playlistId: source.id,
        providerId: provider.id,
      });
    }
  }

  /**
   * Copies a provider's playlist with its items into a new favourite playlist. If a backup is restored before
   * the items have arrived, copies nothing and returns null: the library must then be as in the backup.
   */
  async function copyPlaylistSnapshotToFavorites(source: Playlist): Promise<Playlist | null> {
    const countBefore = replacementCount;
    // A slow provider can take long, so other edits and a restore don't wait until the items have arrived.
    await ensureSourcePlaylistItemsMaterialized(source);
    return runLocked(async () => {
      if (replacementCount !== countBefore) return null;
      return copyIntoNewFavorite(library, (await playlists.getById(source.id)) ?? source);
    });
  }

  return {
    waitForFirstWrite,

    /** `change` gets the record as it is stored now. If it returns the same object, nothing is written. */
    patchItems: (playlistId: string, ids: Ids, change: (stored: CatalogItem) => CatalogItem) =>
      edit([playlistId], async () => {
        const changed = (await items.read(ids)).flatMap((stored) => {
          const next = change(stored);
          return next === stored ? [] : next;
        });
        await items.write(changed);
      }),

    /** Stores `shown` as the new order of these items. All other items of the playlist keep their places. */
    orderItems: (playlistId: string, shown: Ids) =>
      edit([playlistId], async () =>
        items.write(await resolveOrderChanges((page) => listItems(playlistId, page), shown)),
      ),

    /**
     * Puts the items in `shown` before all others of the playlist, in the order of `shown`. Used when a person
     * moves an item while the screen shows another order than the stored one, for example by name.
     */
    putItemsFirst: (playlistId: string, shown: Ids) =>
      edit([playlistId], async () => {
        const [first] = await listItems(playlistId, { limit: 1 });
        const records = await items.read(shown);
        // These `sort` numbers are below the lowest one in the playlist, so no other record has to be
        // written.
        const start = (first?.sort ?? 0) - records.length;
        await items.write(records.map((record, index) => ({ ...record, sort: start + index })));
      }),

    async removeItems(playlistId: string, ids: Ids) {
      await edit([playlistId], async () => items.remove(await items.read(ids)));
      // If a deleted item was locked, `leaveLocks` gives its copies locks of their own. The person needn't
      // wait for this, because the deleted item's lock stays stored and protects the copies until then.
      runLocked(() => leaveLocks(library, ids)).catch((error: unknown) =>
        warn('[library] copies got no locks of their own', error),
      );
    },

    /**
     * Copies the items into another playlist. If the library holds none of them, `shown` is copied instead,
     * for example a title from the history.
     */
    copyItems: (playlistId: string, ids: Ids, targetPlaylistId: string, shown?: CatalogItem) =>
      edit([playlistId], async () => {
        const found = await items.read(ids);
        if (found.length === 0 && shown) found.push(shown);
        expectSome(found, ids);
        const copies = found.map((item, index) => {
          const copy = cloneItemIntoPlaylist(item, targetPlaylistId);
          // `sort` is the time of copying, which may be the same for several copies.
          return { ...copy, sort: copy.sort + index };
        });
        await items.write(copies);
      }, [targetPlaylistId]),

    lockItems: (playlistId: string, ids: Ids, isProtected: boolean) =>
      edit([playlistId], async () => expectSome(await protect(ids, isProtected), ids)),

    createPlaylist: (playlist: Playlist) => runLocked(() => playlists.upsert(playlist)),

    /** Does nothing if the playlist is no longer stored. */
    patchPlaylist: (playlistId: string, changes: Partial<Playlist>) =>
      runLocked(async () => {
        const stored = await playlists.getById(playlistId);
        if (stored) await playlists.upsert({ ...stored, ...changes });
      }),

    orderPlaylists: (group: PlaylistGroup, shown: Ids) =>
      runLocked(async () => {
        const changed = await resolveOrderChanges(
          (page) =>
            group === 'favorites'
              ? playlists.listFavorites(null, page)
              : playlists.listByProviderAndType(group.providerId, [group.type], page),
          shown,
        );
        if (changed.length > 0) await playlists.upsertMany(changed);
      }),

    /**
     * If the person has created the playlist, its items are removed too. Otherwise they stay in the library,
     * and are locked if the playlist was locked.
     */
    removePlaylist: (playlistId: string) =>
      edit([playlistId], async () => {
        const playlist = await playlists.getById(playlistId);
        const isOwn = playlist?.providerId === null && !isDefaultFavorite(playlistId);
        await (isOwn ? libraryStore.deletePlaylistWithItems(playlistId) : playlists.remove(playlistId));
        await leaveLocks(library, [playlistId]);
      }),

    copyPlaylistSnapshotToFavorites,

    /** Does nothing if the playlist is a favourite already, or no longer stored. */
    async copyPlaylist(playlistId: string) {
      const playlist = await playlists.getById(playlistId);
      if (playlist && !playlist.isFavorite) await copyPlaylistSnapshotToFavorites(playlist);
    },

    /**
     * Unlocking a playlist also unlocks its items, so it waits until the items are stored. Locking sets no
     * locks on the items, and must not wait for the provider.
     */
    lockPlaylists: (playlistIds: Ids, isProtected: boolean) =>
      edit(isProtected ? [] : playlistIds, () => protect(playlistIds, isProtected), playlistIds),

    /** Removes all parental locks. */
    clearAllProtectionFlags: () =>
      runLocked(async () => {
        const locks = await library.listLocks();
        await protect(
          locks.map(({ id }) => id),
          false,
        );
      }),

    /** To be called after a provider was deleted: copies of its locked items get locks of their own. */
    leaveLocks: (deletedIds: Ids) => runLocked(() => leaveLocks(library, deletedIds)),

    /** Stores the default favourite playlists, named in `locale` or else in the app's language. */
    async ensureDefaultFavoritePlaylists({ locale }: { readonly locale?: Locale } = {}) {
      const t = await resolveTranslator(locale);
      if ((await listOutdatedDefaults(library, t)).length === 0) return;
      await runLocked(async () => playlists.upsertMany(await listOutdatedDefaults(library, t)));
    },

    backfillFavoriteSeriesSourceContext: () => runLocked(() => fillSeriesSourceContext(library)),

    removeAllFavorites: () => runLocked(() => removeAllFavorites(library)),

    /** Replaces all records of the library by those that `create` returns. Edits wait until this has ended. */
    replaceLibrary: (create: () => Promise<LibrarySnapshot>) =>
      runLocked(async () => {
        const snapshot = await create();
        await library.importSnapshot(snapshot);
        replacementCount += 1;
        return snapshot;
      }),

    /**
     * Calls `listener` when an edit may have changed the items of a playlist. Items and counts that were read
     * before may then be out of date.
     */
    onWritten(listener: (playlistId: string) => void) {
      listeners.add(listener);
      return () => listeners.delete(listener);
    },
  };
}
