import { type Asset, type CatalogItem, isSeriesRecord, type Series } from '../records';

// These functions copy items into the user's own playlists. The id of a copy has a prefix, the original's id
// and the time of copying, joined by colons.

/**
 * Returns `isProtected` for the copy of an item. The copy of a provider's item needs no lock of its own,
 * because it is locked for as long as the original is.
 */
const resolveLock = ({ isProtected, providerId }: CatalogItem) => isProtected && !providerId;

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

export const cloneItemIntoPlaylist = (item: CatalogItem, playlistId: string): CatalogItem =>
  isSeriesRecord(item) ? cloneSeriesIntoPlaylist(item, playlistId) : cloneAssetIntoPlaylist(item, playlistId);

/** Returns the id of the series that a copy was made from, or null when `id` isn't the id of a copy. */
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
