import type { ContentType, Playlist, Provider } from '@qelvo/library';
import type { MaterializationContext } from './context';
import { createListingSync } from './listingSync';
import type { PlaylistItems } from './playlistItems';
import { createReport, type ImportOptions } from './progress';
import { createEmptyCatalogError, createProviderPlaylists } from './providerPlaylists';

/**
 * These functions renew or drop data that was made from a provider's catalogue. They are called when the
 * catalogue changes.
 */
interface Dependents {
  renewStoredEpisodes(provider: Provider): Promise<void>;
  dropSearchSnapshots(providerId: string): void;
}

/** Brings a provider's catalogue into the library: only the categories, or the categories with all items. */
export const createProviderSync = (
  context: MaterializationContext,
  playlistItems: PlaylistItems,
  { renewStoredEpisodes, dropSearchSnapshots }: Dependents,
) => {
  const { database, markers, resolveBrowser, runningSyncs } = context;
  const providerPlaylists = createProviderPlaylists(context, playlistItems);
  const { listProviderPlaylists, listRemotePlaylists, replaceProviderPlaylists } = providerPlaylists;
  const syncListing = createListingSync(context, providerPlaylists);
  /**
   * The ids of providers whose refresh is still waiting for the new categories. `clearProvider` removes an
   * id, and so cancels the refresh.
   */
  const dueRefreshes = new Set<string>();

  const clearRemoteCatalogCache = (provider: Provider) => {
    dropSearchSnapshots(provider.id);
    return resolveBrowser(provider).clearCache({ providerId: provider.id });
  };

  const importProviderPlaylists = async (provider: Provider, options?: ImportOptions) => {
    const report = createReport(provider.id, options);
    report('preparing');
    const listing = await listRemotePlaylists(provider, report);
    report('saving-library');
    await replaceProviderPlaylists(listing);
    const playlists = await listProviderPlaylists(provider.id);
    report('complete');
    return playlists;
  };

  /** Imports the categories if none are stored. A provider that has sent none before is asked again. */
  const ensureProviderPlaylistsImported = async (provider: Provider): Promise<void> => {
    const count = await database.playlists.countByProviderAndType(provider.id);
    if (count === 0) await importProviderPlaylists(provider);
  };

  const clearProvider = async (providerId: string): Promise<void> => {
    dueRefreshes.delete(providerId);
    dropSearchSnapshots(providerId);
    // Pending writes are dropped twice, because a category may be opened while the library removes the data.
    await playlistItems.dropPendingWrites(providerId);
    await database.libraryStore.clearProviderData(providerId);
    await playlistItems.dropPendingWrites(providerId);
    await markers.removeProvider(providerId);
  };

  const runSync = async (provider: Provider, options?: ImportOptions): Promise<Playlist[]> => {
    const report = createReport(provider.id, options);
    report('preparing');
    await playlistItems.waitForPendingPlaylistPersistence(provider.id);
    await clearRemoteCatalogCache(provider);
    try {
      const listing = await listRemotePlaylists(provider, report);
      if (listing.categories.length === 0) throw createEmptyCatalogError(listing);
      await syncListing(listing, report);
      // An M3U text already contains all episodes, but an Xtream server must be asked for each series.
      if (!provider.isXtream) await renewStoredEpisodes(provider);
      const playlists = await listProviderPlaylists(provider.id);
      report('complete');
      return playlists;
    } finally {
      // An Xtream server's long lists are no longer needed, and would stay in memory until the app ends.
      if (provider.isXtream) await clearRemoteCatalogCache(provider);
    }
  };

  return {
    /** Imports only the categories. The items of a category are fetched when it is first opened. */
    importProviderPlaylists,
    clearProvider,

    /**
     * Imports or updates a provider's whole catalogue. For a new provider without any category, it throws an
     * error with the code "empty_playlist".
     */
    syncProviderCatalog(provider: Provider, options?: ImportOptions): Promise<Playlist[]> {
      const sync = runSync(provider, options).finally(() => runningSyncs.delete(sync));
      runningSyncs.set(sync, provider.id);
      return sync;
    },

    /**
     * Resolves when all running syncs have ended. Failures are ignored here, because the caller of
     * `syncProviderCatalog` gets them.
     */
    async waitForSyncs(): Promise<void> {
      await Promise.allSettled(runningSyncs.keys());
    },

    /**
     * Removes the provider's stored catalogue and stores its current categories. Nothing is removed before
     * these have arrived.
     */
    async refreshProviderCatalog(provider: Provider): Promise<void> {
      dueRefreshes.add(provider.id);
      await clearRemoteCatalogCache(provider);
      const listing = await listRemotePlaylists(provider);
      if (!dueRefreshes.delete(provider.id)) return;
      // A running sync replaces the whole catalogue anyway. If the provider were cleared now, the sync would
      // still mark the removed items as stored.
      if ([...runningSyncs.values()].includes(provider.id)) return;
      await clearProvider(provider.id);
      await replaceProviderPlaylists(listing);
    },

    ensureProviderPlaylistsImported,

    async ensurePlaylists(provider: Provider, type: ContentType): Promise<Playlist[]> {
      await ensureProviderPlaylistsImported(provider);
      return listProviderPlaylists(provider.id, [type]);
    },
  };
};
