import { currentTmdbMatchVersion, type TmdbPayload, writeTmdbPayloadToMetadataBlob } from '@qelvo/catalog';

/** Returns the `metadataBlob` of a film or series that was found in TMDB. */
export const createMatchedBlob = (fields: Partial<TmdbPayload>): string =>
  writeTmdbPayloadToMetadataBlob(null, {
    tmdbId: 1,
    tmdbOverview: '',
    language: 'en',
    tmdbMatchStatus: 'matched',
    tmdbMatchVersion: currentTmdbMatchVersion,
    ...fields,
  });
