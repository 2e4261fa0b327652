import type { ContentType } from '../records';
import { normalizeKeyPart } from './rows';

export const minSortNumber = Number.MIN_SAFE_INTEGER;
export const maxSortNumber = Number.MAX_SAFE_INTEGER;
export const maxSortString = '\uffff';

type Id = string | null;

const anyNumber = [minSortNumber, maxSortNumber] as const;
const anyText = ['', maxSortString] as const;

/** All keys that begin with the given parts and go on with any value of the given kinds. */
const createRange = (
  parts: readonly IDBValidKey[],
  ...rest: readonly (readonly [IDBValidKey, IDBValidKey])[]
) => IDBKeyRange.bound([...parts, ...rest.map(([low]) => low)], [...parts, ...rest.map(([, high]) => high)]);

/** For indexes that go on with sort, name and id. */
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
export const createPlaylistAddedRange = (playlistId: Id) =>
  createRange([normalizeKeyPart(playlistId)], [0, 1], anyNumber, anyNumber, anyText, anyText);
export const createPlaylistTypeRange = (playlistId: Id, type: ContentType) =>
  createRange([normalizeKeyPart(playlistId), type], anyText);

export const createTypeSortRange = (type: ContentType) => createSortRange(type);
export const createSeriesEpisodesRange = (seriesId: Id) =>
  createRange([normalizeKeyPart(seriesId), 'serie'], anyNumber, anyNumber, anyText, anyText);

export const createProviderAssetTypeRange = (providerId: Id, type: ContentType) =>
  createRange([normalizeKeyPart(providerId), type], anyText);
export const createProviderIdRange = (providerId: Id) => createRange([normalizeKeyPart(providerId)], anyText);

export const createPlaylistSourceSeriesRange = (playlistId: Id, sourceSeriesId: string) =>
  createRange([normalizeKeyPart(playlistId), sourceSeriesId], anyText);

export const createChannelRange = (channelId: Id) => createSortRange(normalizeKeyPart(channelId));

/** What is left of a range, or of the whole index, from a key on. */
export const startAt = (key: IDBValidKey, isAfter: boolean, range?: IDBKeyRange): IDBKeyRange =>
  range
    ? IDBKeyRange.bound(key, range.upper, isAfter, range.upperOpen)
    : IDBKeyRange.lowerBound(key, isAfter);
