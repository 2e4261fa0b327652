import { type CatalogItem, parseRemoteSeriesNumber } from '@qelvo/catalog';
import { type ContentType, createItemStore, type SavedReference } from '@qelvo/library';
import { resolveSavedPlaybackTime } from '../../references/history';
import type { BrowseServices } from '../contracts';

interface DirectRoute {
  readonly routeType: ContentType;
  readonly itemId: string;
  readonly playlistId: string | null;
}

function findDirectDetailHistoryReference(history: readonly SavedReference[], route: DirectRoute) {
  const { routeType, itemId, playlistId } = route;
  const entries = history.filter(
    (entry) =>
      entry.routeType === routeType &&
      entry.kind !== 'playlist' &&
      (entry.id === itemId || (routeType === 'serie' && entry.seriesId === itemId)),
  );
  return entries.find((entry) => playlistId && entry.playlistId === playlistId) ?? entries[0] ?? null;
}

function mapHistoryReferenceToDirectDetailItem(entry: SavedReference, routeType: ContentType): CatalogItem {
  const common = {
    xtreamId: Math.max(0, Math.floor(entry.remoteId) || 0),
    iconUrl: entry.imageUrl ?? '',
    isProtected: false,
    sort: 0,
    tmdbId: null,
    tmdbRating: null,
    tmdbOverview: '',
    metadataBlob: null,
    addedAt: null,
    playlistId: entry.playlistId,
    providerId: entry.providerId,
  };
  if (routeType === 'serie') {
    const isEpisode = entry.kind === 'episode';
    const id = entry.seriesId ?? entry.id;
    return {
      ...common,
      id,
      // In an episode's history entry, `remoteId` is the provider's number for the episode. The number for
      // its series is read from the series' id.
      xtreamId: parseRemoteSeriesNumber(id) ?? common.xtreamId,
      name: (isEpisode && entry.subtitle) || entry.title,
      description: '',
      currentEpisodeId: isEpisode ? entry.id : null,
      sourceSeriesId: null,
      sourceProviderId: null,
    };
  }
  return {
    ...common,
    id: entry.id,
    name: entry.title,
    url: entry.playbackUrl ?? '',
    allowedFormats: [],
    year: null,
    xmltvChannelId: null,
    type: 'movie',
    playerPosition: resolveSavedPlaybackTime(entry.playbackPosition) ?? 0,
    mediaLength: resolveSavedPlaybackTime(entry.playbackDuration) ?? 0,
    season: null,
    isDefaultVlc: false,
    hasCatchup: false,
    catchupDuration: 0,
    seriesId: entry.seriesId,
    playbackSourceAssetId: null,
  };
}

/**
 * Returns the item from the library. If the library no longer has the film or series, builds it from its
 * entry in the history.
 */
export async function resolveDirectDetailLibraryItem(
  { library, userState }: Pick<BrowseServices, 'library' | 'userState'>,
  route: DirectRoute,
): Promise<CatalogItem | null> {
  const { routeType, itemId } = route;
  if (routeType === 'live') return library.assets.getById(itemId);
  const stored = await createItemStore(library).get(itemId);
  if (stored) return stored;
  const entry = findDirectDetailHistoryReference(await userState.listHistory(), route);
  return entry && mapHistoryReferenceToDirectDetailItem(entry, routeType);
}
