import { isHttpUrl } from '@qelvo/common';
import type { Asset, Series } from '@qelvo/library';
import { asRecord, type JsonRecord } from '../foundations/values';
import { tmdbImageBaseUrl } from './settings';

/** The film database's data about a record in one language. It is stored in the record's `metadataBlob`. */
export interface TmdbPayload {
  /** Null when no match was found. */
  readonly tmdbId: number | null;
  readonly tmdbRating: number | null;
  readonly tmdbOverview: string;
  readonly language: string;
  readonly tmdbMatchVersion: number;
  readonly tmdbMatchStatus: 'matched' | 'no-match';
  /** The time of the request, in milliseconds since the epoch. */
  readonly tmdbCheckedAt: number;
  /** A path on the image server, or a whole URL. */
  readonly tmdbPosterPath: string | null;
  readonly tmdbBackdropPath: string | null;
  readonly tmdbGenres: readonly string[];
  readonly tmdbRuntimeMinutes: number | null;
  readonly tmdbReleaseYear: number | null;
}

/** A payload as it is stored in a record. Older versions of the app stored fewer fields. */
export type StoredTmdbPayload = Pick<TmdbPayload, 'tmdbOverview' | 'language'> & Partial<TmdbPayload>;

/** Raise this number when the matching rules change, so that every record is matched again. */
export const currentTmdbMatchVersion = 2;
export const tmdbNoMatchTtlMs = 7 * 24 * 60 * 60 * 1000;

/** Returns the languages to try, such as "pt-PT", then "pt", then "" for a request without a language. */
export const buildLanguageCandidates = (language: string): string[] => {
  const tag = language.trim();
  return [...new Set([tag, tag.split('-', 1)[0] ?? '', ''])];
};

const parseMetadataBlob = (metadataBlob: string | null): JsonRecord => {
  try {
    return asRecord(JSON.parse(metadataBlob ?? ''));
  } catch {
    return {};
  }
};

/**
 * Returns the stored value if its overview and language are texts, else null. Any other field may be missing.
 */
const parseTmdbPayload = (value: unknown): StoredTmdbPayload | null => {
  const { tmdbOverview, language } = asRecord(value);
  return typeof tmdbOverview === 'string' && typeof language === 'string'
    ? (value as StoredTmdbPayload)
    : null;
};

const normalizeTmdbPayload = (payload: StoredTmdbPayload): TmdbPayload => ({
  tmdbId: payload.tmdbId ?? null,
  tmdbRating: payload.tmdbRating ?? null,
  tmdbOverview: payload.tmdbOverview,
  language: payload.language,
  tmdbMatchVersion: payload.tmdbMatchVersion ?? currentTmdbMatchVersion,
  tmdbMatchStatus: payload.tmdbMatchStatus ?? (payload.tmdbId ? 'matched' : 'no-match'),
  tmdbCheckedAt: payload.tmdbCheckedAt ?? Date.now(),
  tmdbPosterPath: payload.tmdbPosterPath ?? null,
  tmdbBackdropPath: payload.tmdbBackdropPath ?? null,
  tmdbGenres: payload.tmdbGenres ?? [],
  tmdbRuntimeMinutes: payload.tmdbRuntimeMinutes ?? null,
  tmdbReleaseYear: payload.tmdbReleaseYear ?? null,
});

/**
 * Returns the stored payload for the language, or for its first part, such as "pt" of "pt-PT". Null when
 * there is none. An outdated payload is the last choice: a film that wasn't found in "pt-PT" may have been
 * found in "pt" since then.
 */
export const readTmdbPayloadFromMetadataBlob = (
  metadataBlob: string | null,
  language: string,
  now = Date.now(),
): StoredTmdbPayload | null => {
  const tmdbByLanguage = asRecord(parseMetadataBlob(metadataBlob).tmdbByLanguage);
  const payloads = buildLanguageCandidates(language)
    .filter(Boolean)
    .flatMap((candidate) => parseTmdbPayload(tmdbByLanguage[candidate]) ?? []);
  return payloads.find((payload) => isTmdbPayloadCurrent(payload, now)) ?? payloads[0] ?? null;
};

/**
 * False when the film database must be asked again. A match stays current for ever and the answer "no match"
 * for a week, unless the matching rules have changed.
 */
export const isTmdbPayloadCurrent = (payload: StoredTmdbPayload | null, now = Date.now()): boolean => {
  if (payload?.tmdbMatchVersion !== currentTmdbMatchVersion) return false;
  if (payload.tmdbMatchStatus === 'matched') return true;
  const checkedAt = payload.tmdbCheckedAt;
  return (
    payload.tmdbMatchStatus === 'no-match' &&
    typeof checkedAt === 'number' &&
    checkedAt > 0 &&
    now - checkedAt < tmdbNoMatchTtlMs
  );
};

export const readCurrentTmdbPayloadFromMetadataBlob = (
  metadataBlob: string | null,
  language: string,
  now = Date.now(),
): TmdbPayload | null => {
  const payload = readTmdbPayloadFromMetadataBlob(metadataBlob, language, now);
  return payload && isTmdbPayloadCurrent(payload, now) ? normalizeTmdbPayload(payload) : null;
};

export const readMatchedTmdbPayloadFromMetadataBlob = (
  metadataBlob: string | null,
  language: string,
  now = Date.now(),
): TmdbPayload | null => {
  const payload = readCurrentTmdbPayloadFromMetadataBlob(metadataBlob, language, now);
  return payload?.tmdbMatchStatus === 'matched' ? payload : null;
};

export const createTmdbNoMatchPayload = (language: string, checkedAt = Date.now()): TmdbPayload => ({
  tmdbId: null,
  tmdbRating: null,
  tmdbOverview: '',
  language: language || 'en',
  tmdbMatchVersion: currentTmdbMatchVersion,
  tmdbMatchStatus: 'no-match',
  tmdbCheckedAt: checkedAt,
  tmdbPosterPath: null,
  tmdbBackdropPath: null,
  tmdbGenres: [],
  tmdbRuntimeMinutes: null,
  tmdbReleaseYear: null,
});

/** Returns the blob with this payload in it. The payloads of other languages and all other keys stay. */
export const writeTmdbPayloadToMetadataBlob = (
  metadataBlob: string | null,
  payload: StoredTmdbPayload,
): string => {
  const blob = parseMetadataBlob(metadataBlob);
  const tmdbByLanguage = {
    ...asRecord(blob.tmdbByLanguage),
    [payload.language]: normalizeTmdbPayload(payload),
  };
  return JSON.stringify({ ...blob, tmdbByLanguage });
};

/**
 * Returns the record with the payload in it. Only a match replaces the provider's own rating and overview,
 * because these can't be brought back afterwards.
 */
export const applyTmdbPayloadToItem = <T extends Asset | Series>(item: T, payload: StoredTmdbPayload): T => {
  const previous = readTmdbPayloadFromMetadataBlob(item.metadataBlob, payload.language);
  const keepsProviderData = !previous || normalizeTmdbPayload(previous).tmdbMatchStatus === 'no-match';
  const next = normalizeTmdbPayload(payload);
  const isMatch = next.tmdbMatchStatus === 'matched';
  const providerOverview = keepsProviderData ? item.tmdbOverview : '';
  return {
    ...item,
    tmdbId: next.tmdbId,
    tmdbRating: !isMatch && keepsProviderData ? item.tmdbRating : next.tmdbRating,
    tmdbOverview: isMatch && next.tmdbOverview.trim() ? next.tmdbOverview : providerOverview,
    metadataBlob: writeTmdbPayloadToMetadataBlob(item.metadataBlob, next),
  };
};

/** Returns the URL of an image on the film database's image server. */
export const buildTmdbImageUrl = (size: string, path: string): string =>
  `${tmdbImageBaseUrl}/t/p/${size}${path}`;

/**
 * Returns the URL of a record's poster or backdrop, or null when there is none. Pictures are read only from
 * the English payload, because all interface languages share them.
 */
export const resolveTmdbImageUrl = (
  item: Pick<Asset | Series, 'metadataBlob'>,
  imageType: 'poster' | 'backdrop',
): string | null => {
  const payload = readMatchedTmdbPayloadFromMetadataBlob(item.metadataBlob, 'en');
  const path: unknown = imageType === 'poster' ? payload?.tmdbPosterPath : payload?.tmdbBackdropPath;
  if (typeof path !== 'string' || !path) return null;
  if (isHttpUrl(path)) return path;
  return buildTmdbImageUrl(imageType === 'backdrop' ? 'w1280' : 'original', path);
};
