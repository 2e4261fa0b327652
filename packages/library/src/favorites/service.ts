import { warn } from '@qelvo/common';
import { type Locale, resolveTranslator } from '@qelvo/i18n';
import type { LibraryDatabase } from '../database';
import type { Asset, Playlist, Provider, Series } from '../records';
import {
  cloneAssetIntoPlaylist,
  cloneEpisodeIntoPlaylist,
  cloneSeriesIntoPlaylist,
  parseSourceSeriesIdFromFavoriteSeriesId,
  resolveProviderIdFromSeriesIdentifier,
} from './copies';
import { createEmptyUserPlaylist, defaultFavoritePlaylists } from './playlists';

const sourceContextFilledKey = 'qelvo:favorites:series-source-backfill:v1';

/**
 * The functions of the catalogue package that are needed to copy a provider's playlist. The library package
 * can't import them, so `provideCatalogMaterialization` hands them over.
 */
export interface PlaylistMaterialization {
  ensurePlaylistItems(provider: Provider, playlist: Playlist): Promise<unknown>;
  waitForPlaylistItemsPersistence(provider: Provider, playlist: Playlist): Promise<void>;
}

/** Gives a copy the position of its source, so that the copies keep the order of their sources. */
const keepSort = <T extends Asset | Series>(copy: T, source: T, position: number): T => ({
  ...copy,
  sort: typeof source.sort === 'number' ? source.sort : position + 1,
});

export function createFavoritePlaylistService(library: LibraryDatabase) {
  let materialization: PlaylistMaterialization | null = null;

  async function ensureSourcePlaylistItemsMaterialized(playlist: Playlist): Promise<void> {
    if (!playlist.providerId || playlist.isFavorite || !materialization) return;
    const provider = await library.providers.getById(playlist.providerId);
    if (!provider) return;
    try {
      await materialization.ensurePlaylistItems(provider, playlist);
      await materialization.waitForPlaylistItemsPersistence(provider, playlist);
    } catch (error) {
      // If the provider doesn't answer, the items that the library already holds are copied. If it holds
      // none, copying fails.
      const items = playlist.type === 'serie' ? library.series : library.assets;
      if ((await items.listByPlaylist(playlist.id, { limit: 1 })).length === 0) throw error;
      warn('[FavoritesSnapshotCopy] failed to materialize source playlist items', error, {
        playlistId: playlist.id,
        providerId: provider.id,
      });
    }
  }

  async function copyAssetsSnapshotIntoPlaylist(sourceId: string, playlistId: string): Promise<void> {
    const assets = await library.assets.listByPlaylist(sourceId);
    if (assets.length === 0) return;
    await library.assets.upsertMany(
      assets.map((asset, position) => keepSort(cloneAssetIntoPlaylist(asset, playlistId), asset, position)),
    );
  }

  async function copySeriesSnapshotIntoPlaylist(sourceId: string, playlistId: string): Promise<void> {
    const sources = await library.series.listByPlaylist(sourceId);
    if (sources.length === 0) return;
    const copies = sources.map((series, position) =>
      keepSort(cloneSeriesIntoPlaylist(series, playlistId), series, position),
    );
    await library.series.upsertMany(copies);

    const episodes = await Promise.all(
      sources.map(async (series, index) => {
        const seriesId = copies[index]?.id ?? null;
        return (await library.assets.listEpisodesBySeries(series.id)).map((episode, position) =>
          keepSort(cloneEpisodeIntoPlaylist(episode, playlistId, seriesId), episode, position),
        );
      }),
    );
    if (episodes.some(({ length }) => length > 0)) await library.assets.upsertMany(episodes.flat());
  }

  return {
    /** Until this is called, a category is copied with only the items that the library already holds. */
    provideCatalogMaterialization(service: PlaylistMaterialization): void {
      materialization = service;
    },

    /** Stores the default favourite playlists, named in `locale` or else in the system's language. */
    async ensureDefaultFavoritePlaylists({ locale }: { readonly locale?: Locale } = {}): Promise<void> {
      const t = await resolveTranslator(locale);
      const now = Date.now();
      for (const [position, { id, type, nameKey, iconUrl }] of defaultFavoritePlaylists.entries()) {
        const stored = await library.playlists.getById(id);
        await library.playlists.upsert({
          id,
          xtreamId: stored?.xtreamId ?? now + position,
          name: t(nameKey),
          description: stored?.description || '',
          iconUrl: stored?.iconUrl ?? iconUrl,
          isSystemIcon: stored?.isSystemIcon ?? true,
          isProtected: stored?.isProtected ?? false,
          isFavorite: true,
          type,
          sort: stored?.sort ?? now + position,
          providerId: null,
        });
      }
    },

    /** Copies a provider's category with its items into a new favourite playlist. */
    async copyPlaylistSnapshotToFavorites(sourcePlaylist: Playlist): Promise<Playlist> {
      const source = (await library.playlists.getById(sourcePlaylist.id)) ?? sourcePlaylist;
      await ensureSourcePlaylistItemsMaterialized(source);
      const playlist: Playlist = {
        ...createEmptyUserPlaylist({
          routeType: source.type,
          name: source.name,
          iconUrl: source.iconUrl,
          isSystemIcon: source.isSystemIcon,
          isFavorite: true,
        }),
        description: source.description || '',
      };
      await library.playlists.upsert(playlist);
      await (source.type === 'serie'
        ? copySeriesSnapshotIntoPlaylist(source.id, playlist.id)
        : copyAssetsSnapshotIntoPlaylist(source.id, playlist.id));
      return playlist;
    },

    /**
     * Adds `sourceSeriesId` and `sourceProviderId` to the copies of series that older versions of the app
     * stored without them. Does this only once.
     */
    async backfillFavoriteSeriesSourceContext(): Promise<void> {
      if (await library.adapter.getItem(sourceContextFilledKey)) return;
      // With the layout `fallback`, IndexedDB couldn't be opened, and it holds the copies. The next start of
      // the app tries again.
      if ((await library.getLayout()) === 'fallback') return;
      const playlists = await library.playlists.listFavorites('serie');
      const copies = await Promise.all(playlists.map(({ id }) => library.series.listByPlaylist(id)));
      const filled = copies.flat().flatMap((series) => {
        const sourceSeriesId = series.sourceSeriesId || parseSourceSeriesIdFromFavoriteSeriesId(series.id);
        const sourceProviderId =
          series.sourceProviderId || resolveProviderIdFromSeriesIdentifier(sourceSeriesId);
        const isKnown =
          sourceSeriesId === series.sourceSeriesId && sourceProviderId === series.sourceProviderId;
        return isKnown ? [] : { ...series, sourceSeriesId, sourceProviderId };
      });
      if (filled.length > 0) await library.series.upsertMany(filled);
      await library.adapter.setItem(sourceContextFilledKey, new Date().toISOString());
    },
  };
}
