import type { SavedReference } from '@qelvo/library';
import type { Sections } from '../sections/contracts';

/** Also true for entries from older versions, which stored a playlist with the kind "asset" or "series". */
function isPlaylistHistoryReference(entry: SavedReference): boolean {
  const { id, kind, playlistId, seriesId } = entry;
  if (kind === 'playlist') return true;
  if (playlistId !== id || entry.playbackUrl || entry.playbackPosition || entry.playbackDuration)
    return false;
  return kind === 'asset' || (kind === 'series' && (!seriesId || seriesId === playlistId));
}

/** Groups the entries by kind and keeps their order, newest first. Removes duplicates only for playlists. */
export function buildHistorySections(entries: readonly SavedReference[]): Sections<SavedReference> {
  const playlists = new Map<string, SavedReference>();
  const items: SavedReference[] = [];
  for (const entry of entries) {
    const id = entry.playlistId || entry.id;
    if (!isPlaylistHistoryReference(entry)) items.push(entry);
    else if (!playlists.has(id)) playlists.set(id, { ...entry, kind: 'playlist', id, playlistId: id });
  }
  return {
    playlists: [...playlists.values()],
    series: items.filter(({ routeType }) => routeType === 'serie'),
    movies: items.filter(({ routeType }) => routeType === 'movie'),
    liveChannels: items.filter(({ routeType }) => routeType === 'live'),
  };
}

/**
 * Returns the title of an entry's card. For an episode this is the series' name, which the entry has as its
 * `subtitle`.
 */
export const resolveHistoryCardTitle = ({ routeType, kind, title, subtitle }: SavedReference): string =>
  (routeType === 'serie' && kind === 'episode' && subtitle) || title;
