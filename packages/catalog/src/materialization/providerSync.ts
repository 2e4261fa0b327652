import {
  type Asset,
  type ContentType,
  contentTypes,
  type IdSpan,
  type Playlist,
  type Provider,
  type Series,
} from '@qelvo/library';
import { runInSlices } from '../foundations/slices';
import { providerSyncFallbackConcurrency, providerSyncPartSize } from './constants';
import type { MaterializationContext } from './context';
import { splitByIds } from './idSpans';
import { mapWithConcurrency } from './mapWithConcurrency';
import type { PlaylistItems } from './playlistItems';

const stageNames = { live: 'live', movie: 'movie', serie: 'series' } as const;
type StageName = (typeof stageNames)[ContentType];

export type ImportStage =
  | 'preparing'
  | `fetching-${StageName}-categories`
  | 'saving-library'
  | `fetching-${StageName}-items`
  | `saving-${StageName}-items`
  | 'complete';

export interface ImportProgressSnapshot {
  readonly stage: ImportStage;
  readonly providerId: string;
}

export interface ImportOptions {
  readonly onProgress?: (snapshot: ImportProgressSnapshot) => void;
}

type Report = (stage: ImportStage) => void;

interface ItemSource<Item> {
  readonly listByProvider: () => Promise<readonly Item[]>;
  readonly listByPlaylist: (playlist: Playlist) => Promise<readonly Item[]>;
  readonly replaceStored: (items: readonly Item[], span: IdSpan) => Promise<void>;
}

/**
 * All items of the categories. A provider that can't list them at once, or has nothing to show for it,
 * is asked category by category: an empty answer that is believed removes everything of the type.
 */
const fetchProviderItems = async <Item extends Asset | Series>(
  provider: Provider,
  playlists: readonly Playlist[],
  { listByProvider, listByPlaylist }: ItemSource<Item>,
): Promise<Item[]> => {
  if (playlists.length === 0) return [];
  const playlistIds = new Set<string | null>(playlists.map(({ id }) => id));
  const isListed = (item: Item) => item.providerId === provider.id && playlistIds.has(item.playlistId);

  const items = (await listByProvider().catch(() => [])).filter(isListed);
  if (items.length > 0) return items;
  const lists = await mapWithConcurrency(playlists, providerSyncFallbackConcurrency, listByPlaylist);
  return lists.flat().filter(isListed);
};

/** Brings a provider's catalogue into the library: its categories, or these and all their items. */
export const createProviderSync = (context: MaterializationContext, playlistItems: PlaylistItems) => {
  const { database, markers, keepLocks, resolveBrowser } = context;
  const { libraryStore } = database;

  /** Favourite playlists may carry a provider's id, but they are the person's own. */
  const listProviderPlaylists = async (providerId: string, types?: readonly ContentType[]) =>
    (await database.playlists.listByProviderAndType(providerId, types)).filter(
      (playlist) => !playlist.isFavorite,
    );

  const listRemotePlaylists = async (provider: Provider, report: Report): Promise<Playlist[]> => {
    const requests = contentTypes.map((type) => {
      report(`fetching-${stageNames[type]}-categories`);
      return resolveBrowser(provider).listPlaylists(provider, type);
    });
    return (await Promise.all(requests)).flat();
  };

  const removeEpisodeMarkers = async (providerId: string, seriesIds: readonly string[]) => {
    for (const id of seriesIds) await markers.remove(markers.seriesEpisodes(providerId, id));
  };

  const clearPlaylistData = async (providerId: string, playlist: Playlist) => {
    await playlistItems.waitForPendingPlaylistPersistence(providerId);
    playlistItems.dropPlaylist(providerId, playlist);
    const series = await database.series.listByPlaylist(playlist.id);
    await libraryStore.deleteAssetsForPlaylist(playlist.id, playlist.type);
    await libraryStore.deleteEpisodesForSeriesInPlaylist(playlist.id);
    await libraryStore.deleteSeriesForPlaylist(playlist.id);
    await database.playlists.remove(playlist.id);
    await markers.remove(markers.playlistItems(providerId, playlist.id));
    const seriesIds = series.map(({ id }) => id);
    await removeEpisodeMarkers(providerId, seriesIds);
  };

  const replaceProviderPlaylists = async (
    providerId: string,
    fetched: readonly Playlist[],
    report: Report,
  ): Promise<Playlist[]> => {
    const stored = await listProviderPlaylists(providerId);
    const storedIds = new Set(stored.map(({ id }) => id));
    const fetchedIds = new Set(fetched.map(({ id }) => id));
    for (const playlist of stored) {
      if (!fetchedIds.has(playlist.id)) await clearPlaylistData(providerId, playlist);
    }
    // A type's marker speaks for the categories known when it was set, not for new ones.
    const newTypes = new Set(fetched.filter(({ id }) => !storedIds.has(id)).map(({ type }) => type));
    for (const type of newTypes) await markers.remove(markers.typeItems(providerId, type));
    report('saving-library');
    await libraryStore.upsertPlaylists(await keepLocks(fetched));
    await markers.set(markers.providerPlaylists(providerId));
    return listProviderPlaylists(providerId);
  };

  /** Only the object database takes a part as such; the other layouts write everything anew each time. */
  const resolvePartSize = async () =>
    (await database.getLayout()) === 'object-database' ? providerSyncPartSize : Number.POSITIVE_INFINITY;

  /** Fetches the items of one type; resolves to what saves them. */
  const fetchItems = async <Item extends Asset | Series>(
    provider: Provider,
    type: ContentType,
    playlists: readonly Playlist[],
    source: ItemSource<Item>,
  ) => {
    const ofType = playlists.filter((playlist) => playlist.type === type);
    const fetched = await fetchProviderItems(provider, ofType, source);
    return async () => {
      for (const { items, span } of await runInSlices(splitByIds(fetched, await resolvePartSize()))) {
        await source.replaceStored(await keepLocks(items), span);
      }
      await markers.set(markers.typeItems(provider.id, type));
    };
  };

  const fetchItemsOfType = (provider: Provider, type: ContentType, playlists: readonly Playlist[]) => {
    const browser = resolveBrowser(provider);
    if (type !== 'serie') {
      return fetchItems(provider, type, playlists, {
        listByProvider: () => browser.listAssetsByProvider(provider, type),
        listByPlaylist: (playlist) => browser.listAssetsByPlaylist(provider, playlist),
        replaceStored: (assets, span) =>
          libraryStore.replaceAssetsForProviderAndType(provider.id, type, assets, span),
      });
    }
    return fetchItems(provider, type, playlists, {
      listByProvider: () => browser.listSeriesByProvider(provider),
      listByPlaylist: (playlist) => browser.listSeriesByPlaylist(provider, playlist),
      replaceStored: async (series, span) =>
        removeEpisodeMarkers(
          provider.id,
          await libraryStore.replaceSeriesForProvider(provider.id, series, span),
        ),
    });
  };

  const syncProviderPlaylistItems = async (
    provider: Provider,
    playlists: readonly Playlist[],
    report: Report,
  ) => {
    const startFetch = (type: ContentType) => {
      const fetch = fetchItemsOfType(provider, type, playlists);
      // Awaited below; this only prevents an unhandled rejection.
      fetch.catch(() => {});
      return fetch;
    };
    let fetch = startFetch('live');
    for (const [position, type] of contentTypes.entries()) {
      report(`fetching-${stageNames[type]}-items`);
      const save = await fetch;
      report(`saving-${stageNames[type]}-items`);
      // A large list takes the provider as long as the library: they work at the same time.
      const nextType = contentTypes[position + 1];
      if (nextType) fetch = startFetch(nextType);
      await save();
    }
  };

  const importCategories = async (provider: Provider, report: Report) =>
    replaceProviderPlaylists(provider.id, await listRemotePlaylists(provider, report), report);

  const createReport =
    ({ id: providerId }: Provider, options?: ImportOptions): Report =>
    (stage) =>
      options?.onProgress?.({ stage, providerId });

  const importProviderPlaylists = async (provider: Provider, options?: ImportOptions) => {
    const report = createReport(provider, options);
    report('preparing');
    const playlists = await importCategories(provider, report);
    report('complete');
    return playlists;
  };

  return {
    /** Imports the categories only; their items come when they are first opened. */
    importProviderPlaylists,

    async syncProviderCatalog(provider: Provider, options?: ImportOptions): Promise<Playlist[]> {
      const report = createReport(provider, options);
      const clearRemoteCatalogCache = () => resolveBrowser(provider).clearCache({ providerId: provider.id });
      report('preparing');
      await playlistItems.waitForPendingPlaylistPersistence(provider.id);
      await clearRemoteCatalogCache();
      try {
        const playlists = await importCategories(provider, report);
        await syncProviderPlaylistItems(provider, playlists, report);
        report('complete');
        return playlists;
      } finally {
        // A panel's long lists are of no more use, and would fill the memory as long as the program runs.
        if (provider.isXtream) await clearRemoteCatalogCache();
      }
    },

    async ensureProviderPlaylistsImported(provider: Provider): Promise<void> {
      const marker = markers.providerPlaylists(provider.id);
      if ((await database.playlists.countByProviderAndType(provider.id)) > 0) await markers.set(marker);
      else if (!(await markers.isSet(marker))) await importProviderPlaylists(provider);
    },

    async ensurePlaylists(provider: Provider, type: ContentType): Promise<Playlist[]> {
      const stored = await listProviderPlaylists(provider.id, [type]);
      if (stored.length > 0 || (await markers.isSet(markers.providerPlaylists(provider.id)))) return stored;
      return (await importProviderPlaylists(provider)).filter((playlist) => playlist.type === type);
    },

    async clearProvider(providerId: string): Promise<void> {
      await playlistItems.waitForPendingPlaylistPersistence(providerId);
      // Once before and once after: what is opened meanwhile must not survive either.
      playlistItems.dropProvider(providerId);
      await libraryStore.clearProviderData(providerId);
      playlistItems.dropProvider(providerId);
      await markers.removeProvider(providerId);
    },
  };
};
