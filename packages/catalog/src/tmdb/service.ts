/*
 * Looks up titles in the film database and returns match data, a trailer key or cast members. The
 * methods share one requester, and they give an empty answer without a request when the key is
 * blank or the content type has no section. Enrichment comes first, because the trailer and cast
 * methods need the id that it finds. Enrichment searches language by language, keeps the best
 * ranked result and then adds its details. A failed search rejects, while failed details or
 * credits only leave their part empty.
 */
import type { ContentType } from '@qelvo/library';
import { asList, asRecord } from '../foundations/values';
import {
  buildLanguageCandidates,
  buildTmdbImageUrl,
  createTmdbNoMatchPayload,
  currentTmdbMatchVersion,
  type TmdbPayload,
} from './payloads';
import {
  asNumber,
  asText,
  compareRankedTmdbResults,
  parseTmdbSearchResult,
  pickBestSearchResult,
  type RankedTmdbResult,
  readReleaseYear,
} from './ranking';
import {
  createTmdbRequester,
  readTmdbBody,
  resolveTmdbSection,
  type TmdbEnrichmentServiceOptions,
} from './requests';
import { tmdbBaseUrl } from './settings';
import { cleanTmdbCandidateTitle, resolveTmdbCandidateYear, stripEpisodeMarkers } from './titles';
import { parseTrailerCandidates, pickTrailerKey } from './trailers';

export interface TmdbCastMember {
  readonly name: string;
  readonly character: string;
  readonly profileUrl: string | null;
}

interface TmdbEnrichmentInput {
  readonly routeType: ContentType;
  readonly title: string;
  readonly year: number | null;
  readonly language: string;
  readonly signal?: AbortSignal;
}

interface TmdbItemInput {
  readonly routeType: ContentType;
  readonly tmdbId: number | null;
  readonly language: string;
  readonly signal?: AbortSignal;
}

interface TmdbCastInput extends TmdbItemInput {
  readonly limit?: number;
}

interface TmdbDetails {
  readonly genres: readonly string[];
  readonly runtimeMinutes: number | null;
  readonly releaseYear: number | null;
}

const noDetails: TmdbDetails = { genres: [], runtimeMinutes: null, releaseYear: null };

/**
 * Serves genres as well as cast. Entries whose name is missing or blank are dropped.
 */
const parseNames = (list: unknown) =>
  asList(list).flatMap((entry) => asText(asRecord(entry).name)?.trim() || []);

const parseDetails = (body: unknown): TmdbDetails => {
  const details = asRecord(body);
  // Films have one runtime, series a list of episode runtimes, of which the first is taken. A
  // runtime of 0 counts as present here, so the list isn't read, and it becomes null below.
  const runtime = asNumber(details.runtime) ?? asNumber(asList(details.episode_run_time)[0]);
  return {
    genres: parseNames(details.genres),
    runtimeMinutes: runtime && runtime > 0 ? runtime : null,
    releaseYear: readReleaseYear(details),
  };
};

/**
 * Returns null for an entry without a usable name, which the caller then drops. A missing role
 * becomes "-".
 */
const parseCastMember = (value: unknown): TmdbCastMember | null => {
  const member = asRecord(value);
  const name = asText(member.name)?.trim();
  if (!name) return null;
  const profilePath = asText(member.profile_path);
  return {
    name,
    character: asText(member.character)?.trim() || '-',
    profileUrl: profilePath ? buildTmdbImageUrl('w300', profilePath) : null,
  };
};

/** Finds films and series in the film database, with their details, cast and trailers. */
export const createTmdbEnrichmentService = (options: TmdbEnrichmentServiceOptions) => {
  const apiKey = options.apiKey?.trim() ?? '';
  // `||` rather than `??`, so that a blank URL also falls back to the default.
  const request = createTmdbRequester(apiKey, options.baseUrl?.trim() || tmdbBaseUrl, options.fetchImpl);

  /**
   * Sends a request and returns the answer's body. If the request fails, the error's message begins with
   * `subject`.
   */
  const requestBody = async (subject: string, input: Parameters<typeof request>[0]) => {
    const response = await request(input);
    if (!response.ok) throw new Error(`${subject} request failed with status ${response.status}`);
    return readTmdbBody(response);
  };

  const requestTmdbDetails = async (path: string, language: string, signal?: AbortSignal) => {
    try {
      return parseDetails(await requestBody('TMDB details', { path, language, signal }));
    } catch {
      // A match without details is still useful, so this error is ignored.
      return noDetails;
    }
  };

  // Callers can tell three outcomes apart: null means that nothing was asked, a no-match payload
  // means that the search found nothing fitting, and a rejection means that a search failed.
  const enrichItemFromTmdb = async (input: TmdbEnrichmentInput): Promise<TmdbPayload | null> => {
    const section = resolveTmdbSection(input.routeType);
    const cleanTitle = cleanTmdbCandidateTitle(input.title);
    // Only series lose their episode markers: "Harbour Lights 2x11" is searched as "Harbour
    // Lights".
    const query = section === 'tv' ? stripEpisodeMarkers(cleanTitle) : cleanTitle;
    if (!apiKey || !section || !query) return null;
    // Reads the raw title, because cleaning has already removed a year such as "(2019)".
    const sourceYear = resolveTmdbCandidateYear(input.year, input.title);

    let best: RankedTmdbResult | null = null;
    let bestLanguage = input.language;
    for (const language of buildLanguageCandidates(input.language)) {
      const body = await requestBody('TMDB', {
        path: `/search/${section}`,
        query,
        language,
        signal: input.signal,
      });
      // `map` passes the index as second argument, which becomes `searchIndex`.
      const results = asList(asRecord(body).results).map(parseTmdbSearchResult);
      const pick = pickBestSearchResult(results, query, sourceYear);
      if (!pick) continue;
      // Strictly less than 0, so on a full tie the earlier language stays.
      if (!best || compareRankedTmdbResults(pick, best) < 0) {
        best = pick;
        // The candidate without a language is an empty text, so the requested language is recorded
        // instead.
        bestLanguage = language || input.language;
      }
      // Class 2 or 3 is an equal title, which is good enough to stop. After a merely similar one
      // (class 1), a later language may still find the equal title.
      if (pick.matchClass >= 2) break;
    }
    if (!best) return createTmdbNoMatchPayload(input.language);

    // Asks in the language that gave the match. Without an id there is no path to ask for.
    const details = best.id
      ? await requestTmdbDetails(`/${section}/${best.id}`, bestLanguage, input.signal)
      : noDetails;
    return {
      tmdbId: best.id,
      tmdbRating: best.voteAverage,
      tmdbOverview: best.overview,
      language: bestLanguage,
      tmdbMatchVersion: currentTmdbMatchVersion,
      tmdbMatchStatus: 'matched',
      tmdbCheckedAt: Date.now(),
      tmdbPosterPath: best.posterPath,
      tmdbBackdropPath: best.backdropPath,
      tmdbGenres: details.genres,
      tmdbRuntimeMinutes: details.runtimeMinutes,
      tmdbReleaseYear: details.releaseYear ?? best.releaseYear,
    };
  };

  // Unlike the search, this asks in every candidate language before it picks, since the best
  // trailer may be listed under a later one. An answer with an error status is skipped, but a
  // request that rejects ends the call.
  const fetchTrailerVideoKey = async (input: TmdbItemInput): Promise<string | null> => {
    const section = resolveTmdbSection(input.routeType);
    if (!apiKey || !section || !input.tmdbId) return null;
    const candidates = [];
    for (const language of buildLanguageCandidates(input.language)) {
      const path = `/${section}/${input.tmdbId}/videos`;
      const response = await request({ path, language, signal: input.signal });
      if (response.ok) candidates.push(...parseTrailerCandidates(await response.json(), language));
    }
    return pickTrailerKey(candidates, input.language);
  };

  /** Returns the cast with the main actors first, or an empty list when the request fails. */
  const requestCast = async (input: TmdbCastInput): Promise<readonly unknown[]> => {
    const section = resolveTmdbSection(input.routeType);
    if (!apiKey || !section || !input.tmdbId) return [];
    const path = `/${section}/${input.tmdbId}/credits`;
    const { language, signal } = input;
    try {
      return asList(asRecord(await requestBody('TMDB credits', { path, language, signal })).cast);
    } catch {
      return [];
    }
  };

  return {
    enrichItemFromTmdb,
    fetchTrailerVideoKey,

    async fetchTopCastNames(input: TmdbCastInput): Promise<string[]> {
      // A missing limit or 0 becomes 5, and a negative one becomes 1.
      return parseNames(await requestCast(input)).slice(0, Math.max(1, input.limit || 5));
    },

    async fetchTopCast(input: TmdbCastInput): Promise<TmdbCastMember[]> {
      // Unusable entries go before the cut, so they don't use up the limit: with a limit of 2 and
      // a nameless first entry, the second and third are returned.
      const members = (await requestCast(input)).flatMap((value) => parseCastMember(value) ?? []);
      return members.slice(0, Math.max(1, input.limit || 6));
    },
  };
};

export type TmdbEnrichmentService = ReturnType<typeof createTmdbEnrichmentService>;
