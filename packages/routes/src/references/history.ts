import { floorPositive } from '@qelvo/common';
import { type Asset, resolveTitleId, type SavedReference, type Series } from '@qelvo/library';
import { buildRemoteReference, resolveRemoteId } from './builders';

type History = readonly SavedReference[];

/** Returns whole seconds, or null when `value` isn't a positive number. */
export const resolveSavedPlaybackTime = floorPositive;

const hasPlaybackProgress = (reference: SavedReference | null): boolean =>
  resolveSavedPlaybackTime(reference?.playbackPosition) !== null;

/** A favourite's reference has no provider id, and matches the history entries of every provider. */
const matchesProvider = (referenceProviderId: string | null, candidateProviderId: string): boolean =>
  !referenceProviderId || referenceProviderId === candidateProviderId;

/**
 * A title that is in several categories has a record in each. A film that was begun in one of them continues in
 * all.
 */
const isSameTitle = (id: string | null, otherId: string | null): boolean =>
  id !== null && otherId !== null && resolveTitleId(id) === resolveTitleId(otherId);

const withProgressOf = (reference: SavedReference, saved: SavedReference): SavedReference => ({
  ...reference,
  playbackPosition: resolveSavedPlaybackTime(saved.playbackPosition),
  playbackDuration: resolveSavedPlaybackTime(saved.playbackDuration),
  updatedAt: saved.updatedAt || reference.updatedAt,
});

/** Returns null when there are no candidates. Of two that are equally new, returns the first. */
function pickNewest(candidates: History): SavedReference | null {
  const timeOf = ({ updatedAt }: SavedReference) => Date.parse(updatedAt) || 0;
  return candidates.toSorted((a, b) => timeOf(b) - timeOf(a))[0] ?? null;
}

/**
 * Returns the newest entry for the title of `reference`, or null. It may be from another playlist. If it has no
 * position, the title was watched to its end.
 */
function findSavedReference(reference: SavedReference, history: History): SavedReference | null {
  const entries = history.filter(
    (entry) =>
      isSameTitle(entry.id, reference.id) &&
      entry.routeType === reference.routeType &&
      matchesProvider(reference.providerId, entry.providerId),
  );
  return pickNewest(entries.filter(({ kind }) => kind === reference.kind)) ?? pickNewest(entries);
}

/**
 * All episodes of a series share one entry in the history, whose `remoteId` says which of them was played last.
 * Returns this entry if it was `episode`, else null.
 */
function findSeriesEntryOf(episode: SavedReference, history: History): SavedReference | null {
  const entry = pickNewest(
    history.filter(
      ({ id, kind, routeType, providerId }) =>
        kind === 'series' &&
        routeType === 'serie' &&
        isSameTitle(id, episode.seriesId) &&
        matchesProvider(episode.providerId, providerId),
    ),
  );
  return entry && entry.remoteId > 0 && entry.remoteId === episode.remoteId ? entry : null;
}

/** Returns the reference with the playback position from the history, if there is one. */
export function mergeReferenceWithBestSavedHistory(
  reference: SavedReference,
  history: History,
): SavedReference {
  const saved = findSavedReference(reference, history);
  const merged = saved ? withProgressOf(reference, saved) : reference;
  if (hasPlaybackProgress(merged) || reference.routeType !== 'serie' || reference.kind !== 'episode') {
    return merged;
  }
  const entry = findSeriesEntryOf(reference, history);
  return entry && hasPlaybackProgress(entry) ? withProgressOf(merged, entry) : merged;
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
  const episodeEntry = pickNewest(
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
  const seriesEntry = findSavedReference(seriesReference, history);
  const remoteId = seriesEntry && hasPlaybackProgress(seriesEntry) ? Math.floor(seriesEntry.remoteId) : 0;
  return (
    episodes.find(({ id }) => episodeEntry && isSameTitle(id, episodeEntry.id)) ??
    episodes.find((episode) => remoteId > 0 && resolveRemoteId(episode) === remoteId) ??
    episodes.find((episode) => episode.id === series.currentEpisodeId) ??
    null
  );
}
