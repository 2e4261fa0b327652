import type { Asset, SavedReference } from '@qelvo/library';
import { buildRemoteReference } from '../../references/builders';
import { mergeReferenceWithBestSavedHistory } from '../../references/history';

/** One row in the list of channels or episodes beside the video. */
export interface PlaybackSiblingItem {
  readonly id: string;
  readonly title: string;
  readonly subtitle: string | null;
  /** From 0 to 1. */
  readonly progressRatio: number;
  readonly reference: SavedReference;
}

const hasSeason = ({ season }: Asset) => season !== null && season > 0;

/**
 * Returns the episodes of the current episode's season, or of the first season if that episode has none.
 * Without season numbers, returns all episodes.
 */
export function resolveSameSeasonEpisodes(currentId: string, episodes: readonly Asset[]): readonly Asset[] {
  const numbered = episodes.filter(hasSeason);
  const season = (numbered.find(({ id }) => id === currentId) ?? numbered[0])?.season;
  return season ? numbered.filter((episode) => episode.season === season) : episodes;
}

interface SiblingSources {
  readonly sourceReference: SavedReference;
  readonly history: readonly SavedReference[];
  /**
   * What was played since the player opened, by id. The positions in it are newer than those in `history`.
   */
  readonly played: ReadonlyMap<string, SavedReference>;
}

function buildSiblingReference(asset: Asset, source: SavedReference): SavedReference {
  const { providerId, routeType, playlistId, subtitle } = source;
  const reference = { ...buildRemoteReference({ providerId, routeType, item: asset }), playlistId };
  if (routeType === 'live') return { ...reference, subtitle, seriesId: null };
  const seriesId = asset.seriesId || source.seriesId;
  return { ...reference, kind: 'episode', subtitle: subtitle || source.title || null, seriesId };
}

export function mapToSiblingItem(asset: Asset, sources: SiblingSources): PlaybackSiblingItem {
  const { sourceReference, history, played } = sources;
  const reference =
    (asset.id === sourceReference.id ? sourceReference : played.get(asset.id)) ??
    mergeReferenceWithBestSavedHistory(buildSiblingReference(asset, sourceReference), history);
  const { playbackPosition, playbackDuration } = reference;
  return {
    id: asset.id,
    title: asset.name,
    subtitle: reference.routeType === 'serie' && hasSeason(asset) ? `S${asset.season}` : null,
    progressRatio:
      playbackPosition && playbackDuration ? Math.min(playbackPosition / playbackDuration, 1) : 0,
    reference,
  };
}
