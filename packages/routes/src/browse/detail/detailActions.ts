import { type CatalogItem, tmdbSiteUrl } from '@qelvo/catalog';
import { isSeriesRecord, type SavedReference } from '@qelvo/library';
import { createIntentFromDetail, openExternalUrlWithResult } from '@qelvo/shell';
import type { Browse } from '../createBrowse';
import { buildBrowseRoute } from '../flow/browseRoute';
import { showError } from '../reportFailure';
import { resolveVodDetailTmdbId } from '../tmdb/itemData';

export function handleDetailPagePlay({ flow }: Browse, reference: SavedReference) {
  void flow.handlePlayReference(reference, createIntentFromDetail(reference, window.location.hash));
}

/** Opens the trailer's route. The app then plays the trailer, and returns to the detail page afterwards. */
export function handleDetailPageOpenTrailer({ input, place }: Browse, item: CatalogItem, trailerId: string) {
  const { routeType, onNavigate } = input.get();
  const playlistId = place.state.get().openedPlaylistId ?? item.playlistId ?? '';
  onNavigate({ ...buildBrowseRoute(routeType, playlistId, item.id), isTrailer: true, trailerId });
}

/**
 * Returns the id of the film or series in TMDB. If the search in the language `locale` found nothing, returns
 * the id that was found in another language.
 */
export const findTmdbPageId = (item: CatalogItem, locale: string) =>
  resolveVodDetailTmdbId(item, locale) ?? item.tmdbId;

export async function handleDetailPageOpenTmdb({ input }: Browse, item: CatalogItem) {
  const id = findTmdbPageId(item, input.get().locale);
  const kind = isSeriesRecord(item) ? 'tv' : 'movie';
  if (id && (await openExternalUrlWithResult(`${tmdbSiteUrl}/${kind}/${id}`))) return;
  showError(input, 'tv.playback.error.unavailable');
}
