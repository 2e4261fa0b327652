import { resolveTitleId } from '@qelvo/catalog';
import { floorPositive } from '@qelvo/common';
import type { Asset, SavedReference, Series } from '@qelvo/library';
import { buildRemoteReference, resolveRemoteId } from './builders';

type History = readonly SavedReference[];

/** Returns whole seconds, or null when `value` isn't a positive number. */
export const resolveSavedPlaybackTime = floorPositive;

const hasPlaybackProgress = (reference: SavedReference | null): boolean =>
  resolveSavedPlaybackTime(reference?.playbackPosition) !== null;

const resolveUpdatedAtTimestamp = (updatedAt: string): number => Date.parse(updatedAt) || 0;

/** A favourite's reference has no provider id, and matches the history entries of every provider. */
const matchesProvider = (referenceProviderId: string | null, candidateProviderId: string): boolean =>
  !referenceProviderId || referenceProviderId === candidateProviderId;

/**
 * A title that is in several categories has a record in each. A film that was begun in one of them continues in
 * all.
 */
const isSameTitle = (id: string | null, otherId: string | null): boolean =>
  id !== null && otherId !== null && resolveTitleId(id) === resolveTitleId(otherId);

const normalizeIdentityPart = (value: string | null): string => value || '';

const withProgressOf = (reference: SavedReference, saved: SavedReference): SavedReference => ({
  ...reference,
  playbackPosition: resolveSavedPlaybackTime(saved.playbackPosition),
  playbackDuration: resolveSavedPlaybackTime(saved.playbackDuration),
  updatedAt: saved.updatedAt || reference.updatedAt,
});

/**
 * Returns the newest reference that has a position, or the newest of all when none has one. Null when there
 * are none.
 */
function pickBestSavedReference(candidates: History): SavedReference | null {
  const progressed = candidates.filter(hasPlaybackProgress);
  const ranked = progressed.length > 0 ? progressed : [...candidates];
  ranked.sort((a, b) => resolveUpdatedAtTimestamp(b.updatedAt) - resolveUpdatedAtTimestamp(a.updatedAt));
  return ranked[0] ?? null;
}

/**
 * Returns the history's entry for `reference`, or null. Prefers entries of the same kind, playlist and
 * series, and among these the newest with a playback position.
 */
function resolveBestSavedReference(reference: SavedReference, history: History): SavedReference | null {
  const sameRoute = history.filter(
    (entry) =>
      isSameTitle(entry.id, reference.id) &&
      entry.routeType === reference.routeType &&
      matchesProvider(reference.providerId, entry.providerId),
  );
  const sameKind = sameRoute.filter((entry) => entry.kind === reference.kind);
  const exact = sameKind.filter(
    (entry) =>
      normalizeIdentityPart(entry.playlistId) === normalizeIdentityPart(reference.playlistId) &&
      normalizeIdentityPart(entry.seriesId) === normalizeIdentityPart(reference.seriesId),
  );
  return pickBestSavedReference([exact, sameKind].find((tier) => tier.length > 0) ?? sameRoute);
}

/**
 * All episodes of a series share one entry in the history. Returns true if `entry` is that entry, and its
 * `remoteId` says that `episode` was played last.
 */
const isSeriesEntryOf = (episode: SavedReference, entry: SavedReference): boolean =>
  entry.kind === 'series' &&
  entry.routeType === 'serie' &&
  isSameTitle(entry.id, episode.seriesId) &&
  entry.remoteId > 0 &&
  entry.remoteId === episode.remoteId &&
  matchesProvider(episode.providerId, entry.providerId);

/** Returns the reference with the playback position from the history, if there is one. */
export function mergeReferenceWithBestSavedHistory(
  reference: SavedReference,
  history: History,
): SavedReference {
  const saved = resolveBestSavedReference(reference, history);
  const merged = saved ? withProgressOf(reference, saved) : reference;
  if (hasPlaybackProgress(merged) || reference.routeType !== 'serie' || reference.kind !== 'episode') {
    return merged;
  }
  const entry = pickBestSavedReference(
    history.filter((entry) => isSeriesEntryOf(reference, entry) && hasPlaybackProgress(entry)),
  );
  return entry ? withProgressOf(merged, entry) : merged;
}

interface ResumableEpisodeInput {
  readonly series: Series;
  readonly episodes: readonly Asset[];
  readonly history: History;
}

/**
 * Returns the episode that was left unfinished, or else the one that the series names as its current episode.
 */
export function resolveSeriesResumableEpisode(input: ResumableEpisodeInput): Asset | null {
  const { series, episodes, history } = input;
  const episodeEntry = pickBestSavedReference(
    history.filter(
      (entry) =>
        entry.routeType === 'serie' &&
        entry.kind === 'episode' &&
        isSameTitle(entry.seriesId, series.id) &&
        matchesProvider(series.providerId, entry.providerId) &&
        hasPlaybackProgress(entry),
    ),
  );
  const seriesReference = buildRemoteReference({
    providerId: series.providerId ?? '',
    routeType: 'serie',
    playlist: { id: series.playlistId ?? '', name: '' },
    item: series,
  });
  const seriesEntry = resolveBestSavedReference(seriesReference, history);
  const remoteId = seriesEntry && hasPlaybackProgress(seriesEntry) ? Math.floor(seriesEntry.remoteId) : 0;
  return (
    episodes.find(({ id }) => episodeEntry && isSameTitle(id, episodeEntry.id)) ??
    episodes.find((episode) => remoteId > 0 && resolveRemoteId(episode) === remoteId) ??
    episodes.find((episode) => episode.id === series.currentEpisodeId) ??
    null
  );
}
