import { buildRemoteSeriesId } from '@qelvo/catalog';
import type { Asset, LibrarySnapshot, Playlist, Provider, Series } from '@qelvo/library';
import type { BackupDocument } from '../document/format';
import { findM3uSeriesSource } from '../document/m3uSeries';
import {
  completePanelUrl,
  findAccountByUrl,
  findBestProvider,
  findProviderByUrl,
  isSeriesInfoDescription,
} from './addresses';
import { mapImportedAsset, mapImportedPlaylist, mapImportedProvider, mapImportedSeries } from './entries';

// A backup doesn't say which provider a favourite came from, so the provider is found by ids and URLs.

/** The provider of each playlist, by the playlist's id. Undefined when no provider was found. */
type PlaylistProviders = ReadonlyMap<string | null, Provider | undefined>;

const findById = (providers: readonly Provider[], id: string | null) =>
  providers.find((provider) => provider.id === id);

/** Makes exactly one provider active: the first that was active, or else the first of all. */
export function withOneActive(providers: readonly Provider[]): Provider[] {
  const active = providers.find(({ isActive }) => isActive) ?? providers[0];
  return providers.map((provider) => ({ ...provider, isActive: provider.id === active?.id }));
}

/**
 * Finds the provider of each playlist by the playlist's `providerId`, or by its `id`, which is the provider's
 * id in some old backups. If neither is known, takes the provider that fits the URLs of most items.
 */
function resolvePlaylistProviderMap(
  playlists: readonly Playlist[],
  providers: readonly Provider[],
  assets: readonly Asset[],
  series: readonly Series[],
): PlaylistProviders {
  const votes = new Map(playlists.map(({ id }) => [id, new Map<Provider | undefined, number>()]));
  const vote = (playlistId: string | null, address: string) => {
    const counts = votes.get(playlistId ?? '');
    const provider = findProviderByUrl(address, providers);
    counts?.set(provider, (counts.get(provider) ?? 0) + 1);
  };
  for (const { playlistId, url } of assets) vote(playlistId, url);
  for (const { playlistId, description } of series) vote(playlistId, description);
  return new Map(
    playlists.map(({ id, providerId }) => [
      id,
      findById(providers, providerId) ??
        findById(providers, id) ??
        findBestProvider(providers, (provider) => votes.get(id)?.get(provider) ?? 0),
    ]),
  );
}

/**
 * Finds the series that a favourite was copied from. If `description` is the URL of the series on an Xtream
 * server, only the provider with this account counts: the playlist can hold series of several providers, and
 * on another server the same number belongs to another series.
 */
function resolveSeriesSource(series: Series, providers: readonly Provider[], ofPlaylist?: Provider) {
  const { id, description, xtreamId } = series;
  const provider = isSeriesInfoDescription(description)
    ? findAccountByUrl(description, providers)
    : (ofPlaylist ?? findProviderByUrl(description, providers));
  const providerId = provider?.id ?? null;
  if (/^(xtream|m3u):/.test(id)) return { providerId, seriesId: id };
  const seriesId = providerId && xtreamId > 0 ? buildRemoteSeriesId(providerId, xtreamId) : null;
  return findM3uSeriesSource(series, providers) ?? { providerId, seriesId };
}

/** Turns a backup into library records. Throws an error if an entry is null. */
export function importIosBackupToSnapshot(document: BackupDocument): LibrarySnapshot {
  const providers = withOneActive(document.providers.map(mapImportedProvider));
  const playlists = document.favoritePlaylists.map(mapImportedPlaylist);
  const assets = document.favoriteAssets.map(mapImportedAsset);
  const series = document.favoriteSeries.map(mapImportedSeries);
  const panels = providers.filter(({ isXtream }) => isXtream);
  const playlistProviders = resolvePlaylistProviderMap(playlists, providers, assets, series);

  return {
    providers,
    playlists: playlists.map((playlist) => ({
      ...playlist,
      providerId: playlistProviders.get(playlist.id)?.id ?? null,
    })),
    assets: assets.map((asset) => {
      const provider =
        playlistProviders.get(asset.playlistId) ??
        findById(providers, asset.playlistId) ??
        findProviderByUrl(asset.url, providers);
      const panel = findProviderByUrl(asset.url, panels);
      const url = panel ? completePanelUrl(asset.url, asset.type, panel.selectedFormat ?? 'ts') : asset.url;
      return { ...asset, url, providerId: provider?.id ?? null };
    }),
    series: series.map((one) => {
      const { providerId, seriesId } = resolveSeriesSource(
        one,
        providers,
        playlistProviders.get(one.playlistId),
      );
      return { ...one, providerId, sourceProviderId: providerId, sourceSeriesId: seriesId };
    }),
    guides: [],
  };
}
