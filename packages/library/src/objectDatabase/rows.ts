/*
 * Converts records to the rows that the object stores hold, and back. The `to` functions copy a
 * record and add fields that exist only for the indexes: sort texts, flags as numbers, and ids in
 * which a token replaces null. The `from` functions copy just the listed record fields, so index
 * fields and strays never reach the caller. IndexedDB leaves a row out of an index when one of its
 * key fields is missing or isn't a valid key, so the added fields need a valid value even where
 * the record has none.
 */
import { normalizeSortText, resolveSortableAddedAt } from '../ordering';
import type { Asset, GuideEntry, Playlist, Provider, Series } from '../records';

/** Stands for a missing id in index keys, which can't hold null. */
export const nullKeyToken = '__qelvo_null__';

/**
 * Ranges have to use this function too, or they won't match the stored keys. Numbers become text,
 * so 5 and "5" give the same key.
 */
export const normalizeKeyPart = (value: string | number | null | undefined): string =>
  value === null || value === undefined ? nullKeyToken : String(value);

export const restoreNullableKeyPart = (key: string): string | null => (key === nullKeyToken ? null : key);

/**
 * Returns a text that sorts names in descending order. It isn't valid Unicode, so never normalise or encode
 * it.
 */
export function normalizeDescendingSortText(value: string | null | undefined): string {
  const text = normalizeSortText(value);
  let mirrored = '';
  for (let index = 0; index < text.length; index += 1) {
    // Lower code units become higher ones: "a" (0x61) turns into 0xff9e and "b" (0x62) into
    // 0xff9d, so "b" now sorts before "a".
    mirrored += String.fromCharCode(0xffff - text.charCodeAt(index));
  }
  // In descending order, "news 2" comes before "news". The added \uffff, which sorts last, ensures this.
  return `${mirrored}\uffff`;
}

/**
 * Both orders by added time compare `addedMissing` first, so items without a time come last in
 * either. A time of 1,700,000,000 gives `addedDescendingSort` -1,700,000,000, which puts newer
 * items first in an ascending index. A time of 0 is a real time and keeps `addedMissing` at 0.
 */
export function buildPlaylistItemIndexFields(item: Pick<Asset, 'name' | 'addedAt'>) {
  const addedAt = resolveSortableAddedAt(item.addedAt);
  return {
    nameSort: normalizeSortText(item.name),
    nameDescendingSort: normalizeDescendingSortText(item.name),
    addedMissing: addedAt === null ? 1 : 0,
    addedSort: addedAt ?? 0,
    addedDescendingSort: addedAt ? -addedAt : 0,
  };
}

/**
 * The flag is a number because IndexedDB doesn't accept booleans as keys. The range for active
 * providers looks for 1.
 */
export const toProviderRow = (provider: Provider) => ({
  ...provider,
  nameSort: normalizeSortText(provider.name),
  isActiveFlag: provider.isActive === true ? 1 : 0,
});

export const toPlaylistRow = (playlist: Playlist) => ({
  ...playlist,
  nameSort: normalizeSortText(playlist.name),
  providerKey: normalizeKeyPart(playlist.providerId),
  isFavoriteFlag: playlist.isFavorite === true ? 1 : 0,
});

/**
 * A missing season becomes -1, so these episodes come before season 0 and still appear in the
 * index by series.
 */
export const toAssetRow = (asset: Asset) => ({
  ...asset,
  ...buildPlaylistItemIndexFields(asset),
  playlistKey: normalizeKeyPart(asset.playlistId),
  providerKey: normalizeKeyPart(asset.providerId),
  seriesKey: normalizeKeyPart(asset.seriesId),
  seasonSort: typeof asset.season === 'number' ? asset.season : -1,
});

export const toSeriesRow = (series: Series) => ({
  ...series,
  ...buildPlaylistItemIndexFields(series),
  playlistKey: normalizeKeyPart(series.playlistId),
  providerKey: normalizeKeyPart(series.providerId),
});

/**
 * `Date.parse` returns NaN for a text it can't read, and NaN isn't a valid key. With 0 instead,
 * the entry stays in the index by channel.
 */
export const toGuideRow = (entry: GuideEntry) => ({
  ...entry,
  channelKey: normalizeKeyPart(entry.channelId),
  startAtMs: Date.parse(entry.startAt) || 0,
  titleSort: normalizeSortText(entry.title),
});

/**
 * The row types follow from the functions above, so a new index field appears here by itself. They
 * describe rows as written now. Stored rows can be older and lack some fields.
 */
export type ProviderRow = ReturnType<typeof toProviderRow>;
export type PlaylistRow = ReturnType<typeof toPlaylistRow>;
export type AssetRow = ReturnType<typeof toAssetRow>;
export type SeriesRow = ReturnType<typeof toSeriesRow>;
export type GuideRow = ReturnType<typeof toGuideRow>;

/**
 * Makes a function that copies a record's fields from a row. The compiler checks that `fields` is complete.
 */
function createFieldReader<T extends object>(fields: Record<keyof T, true>): (row: T) => T {
  const names = Object.keys(fields) as (keyof T)[];
  return (row) => {
    const record: Partial<T> = {};
    // A field that the row lacks stays absent and isn't set to undefined, so the record equals the
    // one that was stored.
    for (const name of names) if (name in row) record[name] = row[name];
    return record as T;
  };
}

export const fromProviderRow: (row: ProviderRow) => Provider = createFieldReader<Provider>({
  id: true,
  name: true,
  url: true,
  login: true,
  password: true,
  xtreamUrl: true,
  flag: true,
  isXtream: true,
  isActive: true,
  allowedFormats: true,
  selectedFormat: true,
  expirationDate: true,
});

export const fromPlaylistRow: (row: PlaylistRow) => Playlist = createFieldReader<Playlist>({
  id: true,
  xtreamId: true,
  name: true,
  description: true,
  iconUrl: true,
  isSystemIcon: true,
  isProtected: true,
  type: true,
  sort: true,
  providerId: true,
  itemCount: true,
  isFavorite: true,
});

export const fromAssetRow: (row: AssetRow) => Asset = createFieldReader<Asset>({
  id: true,
  xtreamId: true,
  name: true,
  url: true,
  allowedFormats: true,
  year: true,
  iconUrl: true,
  sort: true,
  xmltvChannelId: true,
  isProtected: true,
  type: true,
  tmdbId: true,
  tmdbRating: true,
  tmdbOverview: true,
  metadataBlob: true,
  playerPosition: true,
  mediaLength: true,
  season: true,
  addedAt: true,
  isDefaultVlc: true,
  hasCatchup: true,
  catchupDuration: true,
  seriesId: true,
  playlistId: true,
  providerId: true,
  playbackSourceAssetId: true,
  sourcePlaylistId: true,
  hasOwnLock: true,
});

/**
 * Kept apart from `fromSeriesRow`, which still has to fill in fields that older rows lack.
 */
const readSeriesFields = createFieldReader<Series>({
  id: true,
  xtreamId: true,
  name: true,
  description: true,
  iconUrl: true,
  isProtected: true,
  sort: true,
  tmdbId: true,
  tmdbRating: true,
  tmdbOverview: true,
  metadataBlob: true,
  addedAt: true,
  currentEpisodeId: true,
  playlistId: true,
  providerId: true,
  sourceSeriesId: true,
  sourceProviderId: true,
  sourcePlaylistId: true,
  hasOwnLock: true,
});

export const fromSeriesRow = (row: SeriesRow): Series => ({
  ...readSeriesFields(row),
  // Older rows lack `currentEpisodeId`, by which `isSeriesRecord` recognises a series.
  currentEpisodeId: row.currentEpisodeId ?? null,
  sourceSeriesId: row.sourceSeriesId ?? null,
  sourceProviderId: row.sourceProviderId ?? null,
});

const readGuideFields = createFieldReader<GuideEntry>({
  id: true,
  url: true,
  channelId: true,
  title: true,
  description: true,
  iconUrl: true,
  startAt: true,
  stopAt: true,
});

/**
 * The channel is taken from `channelKey`, where the token stands for null. It replaces whatever
 * `channelId` the row holds.
 */
export const fromGuideRow = (row: GuideRow): GuideEntry => ({
  ...readGuideFields(row),
  channelId: restoreNullableKeyPart(row.channelKey),
});
