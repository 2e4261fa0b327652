import type { Asset, Series } from '../records';

// Copies of provider items, for the user's own playlists. Their ids end in the time of the copy; source ids hold
// colons themselves, so it stands after the last one.

/** A copy goes by the lock of its source, or unlocking that would leave it locked. One of a copy keeps its lock. */
const resolveLock = ({ isProtected, providerId }: Asset | Series) => isProtected && !providerId;

const seriesCopyPrefix = 'fav:series:';

export function cloneAssetIntoPlaylist(asset: Asset, playlistId: string): Asset {
  const copiedAt = Date.now();
  return {
    ...asset,
    id: `fav:asset:${asset.id}:${copiedAt}`,
    playlistId,
    providerId: null,
    isProtected: resolveLock(asset),
    sort: copiedAt,
    playbackSourceAssetId: asset.playbackSourceAssetId || asset.id,
    sourcePlaylistId: asset.sourcePlaylistId ?? asset.playlistId,
  };
}

export const cloneEpisodeIntoPlaylist = (
  episode: Asset,
  playlistId: string,
  seriesId: string | null,
): Asset => {
  const copy = cloneAssetIntoPlaylist(episode, playlistId);
  return { ...copy, id: `fav:episode:${episode.id}:${copy.sort}`, seriesId };
};

export function cloneSeriesIntoPlaylist(series: Series, playlistId: string): Series {
  const copiedAt = Date.now();
  const sourceSeriesId = series.sourceSeriesId || series.id;
  return {
    ...series,
    id: `${seriesCopyPrefix}${series.id}:${copiedAt}`,
    playlistId,
    providerId: null,
    isProtected: resolveLock(series),
    sort: copiedAt,
    currentEpisodeId: null,
    sourceSeriesId,
    sourcePlaylistId: series.sourcePlaylistId ?? series.playlistId,
    sourceProviderId:
      series.sourceProviderId || series.providerId || resolveProviderIdFromSeriesIdentifier(sourceSeriesId),
  };
}

/** The id of the series that a copy was made from, or null when the id is no copy's. */
export function parseSourceSeriesIdFromFavoriteSeriesId(id: string): string | null {
  const end = id.lastIndexOf(':');
  return id.startsWith(seriesCopyPrefix) && end > seriesCopyPrefix.length
    ? id.slice(seriesCopyPrefix.length, end)
    : null;
}

export function resolveProviderIdFromSeriesIdentifier(id: string | null | undefined): string | null {
  const [scheme, providerId] = id?.split(':') ?? [];
  return (scheme === 'xtream' || scheme === 'm3u') && providerId ? providerId : null;
}
