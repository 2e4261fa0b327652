import type { IdSpan } from '../database';
import { normalizeSortText } from '../ordering';
import type { ContentType } from '../records';
import { normalizeKeyPart } from './rows';

export const minSortNumber = Number.MIN_SAFE_INTEGER;
export const maxSortNumber = Number.MAX_SAFE_INTEGER;
export const maxSortString = '\uffff';

type Id = string | null;

const anyNumber = [minSortNumber, maxSortNumber] as const;
const anyText = ['', maxSortString] as const;

/**
 * Returns the range of the keys that begin with `parts`. Each pair in `rest` has the lowest and the highest
 * value of one further part.
 */
const createRange = (
  parts: readonly IDBValidKey[],
  ...rest: readonly (readonly [IDBValidKey, IDBValidKey])[]
) => IDBKeyRange.bound([...parts, ...rest.map(([low]) => low)], [...parts, ...rest.map(([, high]) => high)]);

/** Returns a range for an index whose keys end with `sort`, `nameSort` and `id`. */
const createSortRange = (...parts: IDBValidKey[]) => createRange(parts, anyNumber, anyText, anyText);

export const createActiveRange = () => createRange([1], anyText);

export const createProviderSortRange = (providerId: Id) => createSortRange(normalizeKeyPart(providerId));
export const createProviderTypeRange = (providerId: Id, type: ContentType) =>
  createSortRange(normalizeKeyPart(providerId), type);

export const createFavoriteSortRange = () => createSortRange(1);
export const createFavoriteTypeSortRange = (type: ContentType) => createSortRange(1, type);

export const createPlaylistSortRange = (playlistId: Id) => createSortRange(normalizeKeyPart(playlistId));
export const createPlaylistNameRange = (playlistId: Id, isDescending: boolean) =>
  isDescending
    ? createRange([normalizeKeyPart(playlistId)], anyText, anyNumber, anyText, anyText)
    : createRange([normalizeKeyPart(playlistId)], anyText, anyNumber, anyText);
/**
 * Returns the range of a playlist's records with this name. It is a range of the index `by-playlist-name`.
 */
export const createNamesakesRange = (playlistId: Id, name: string) =>
  createRange([normalizeKeyPart(playlistId), normalizeSortText(name)], anyNumber, anyText);
export const createPlaylistAddedRange = (playlistId: Id) =>
  createRange([normalizeKeyPart(playlistId)], [0, 1], anyNumber, anyNumber, anyText, anyText);
export const createPlaylistTypeRange = (playlistId: Id, type: ContentType) =>
  createRange([normalizeKeyPart(playlistId), type], anyText);

export const createTypeSortRange = (type: ContentType) => createSortRange(type);
export const createSeriesEpisodesRange = (seriesId: Id) =>
  createRange([normalizeKeyPart(seriesId), 'serie'], anyNumber, anyNumber, anyText, anyText);

/** Returns the range of the keys that consist of `parts` and an id. `span` can limit the ids. */
const createSpanRange = (parts: readonly IDBValidKey[], span?: IdSpan) => {
  const { after = null, upTo = null } = span ?? {};
  // The range ends just after `upTo`. If it ended at `upTo`, `startAt` could later create an empty range from
  // it, and IndexedDB throws an error for an empty range.
  const end = upTo === null ? maxSortString : `${upTo}\0`;
  return IDBKeyRange.bound([...parts, after ?? ''], [...parts, end], after !== null);
};

export const createProviderAssetTypeRange = (providerId: Id, type: ContentType, span?: IdSpan) =>
  createSpanRange([normalizeKeyPart(providerId), type], span);
export const createProviderIdRange = (providerId: Id, span?: IdSpan) =>
  createSpanRange([normalizeKeyPart(providerId)], span);

export const createPlaylistSourceSeriesRange = (playlistId: Id, sourceSeriesId: string) =>
  createRange([normalizeKeyPart(playlistId), sourceSeriesId], anyText);

export const createChannelRange = (channelId: Id) => createSortRange(normalizeKeyPart(channelId));

/**
 * Returns the rest of `range` from `key` on, without `key` itself if `isAfter` is true. When `range` is
 * absent, it stands for the whole index. The rest then has no upper end, and can be the next call's `range`.
 */
export const startAt = (key: IDBValidKey, isAfter: boolean, range?: IDBKeyRange): IDBKeyRange =>
  range?.upper !== undefined
    ? IDBKeyRange.bound(key, range.upper, isAfter, range.upperOpen)
    : IDBKeyRange.lowerBound(key, isAfter);
