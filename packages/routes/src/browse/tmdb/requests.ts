import {
  appTmdbEnrichmentService,
  type TmdbCastMember,
  type TmdbEnrichmentService,
  type TmdbPayload,
} from '@qelvo/catalog';
import type { ContentType } from '@qelvo/library';

export interface TmdbEnrichmentRequest {
  readonly itemId: string;
  readonly routeType: ContentType;
  readonly title: string;
  readonly year: number | null;
  readonly language: string;
}

export interface TmdbTitleRequest {
  readonly routeType: ContentType;
  readonly tmdbId: number;
  readonly language: string;
}

export interface TmdbRequestDeduper {
  /** Resolves to null if the title can't be looked up, for example because there is no API key. */
  requestEnrichment(input: TmdbEnrichmentRequest): Promise<TmdbPayload | null>;
  requestCast(input: TmdbTitleRequest & { readonly limit: number }): Promise<readonly TmdbCastMember[]>;
  /** The id of the trailer's video on YouTube, or null when there is no trailer. */
  requestTrailer(input: TmdbTitleRequest): Promise<string | null>;
}

const normalizeKeyPart = (value: string) => value.trim().toLowerCase();

export const buildTmdbEnrichmentKey = ({ routeType, itemId, language }: TmdbEnrichmentRequest) =>
  [routeType, itemId, normalizeKeyPart(language)].join('::');

const buildTitleKey = ({ routeType, tmdbId, language }: TmdbTitleRequest) =>
  [routeType, tmdbId, normalizeKeyPart(language)].join('::');

/**
 * Callers with the same key share one running request. With `remembersAnswers`, later callers also get its
 * answer, unless the request failed.
 */
function createSharedRequests<Answer>({ remembersAnswers }: { readonly remembersAnswers: boolean }) {
  const requests = new Map<string, Promise<Answer>>();
  return (key: string, ask: () => Promise<Answer>): Promise<Answer> => {
    const shared = requests.get(key);
    if (shared) return shared;
    const request = ask();
    requests.set(key, request);
    const forget = () => requests.delete(key);
    request.then(remembersAnswers ? null : forget, forget);
    return request;
  };
}

export function createTmdbRequestDeduper(
  service: Pick<TmdbEnrichmentService, 'enrichItemFromTmdb' | 'fetchTopCast' | 'fetchTrailerVideoKey'>,
): TmdbRequestDeduper {
  const enrichments = createSharedRequests<TmdbPayload | null>({ remembersAnswers: false });
  const casts = createSharedRequests<readonly TmdbCastMember[]>({ remembersAnswers: true });
  const trailers = createSharedRequests<string | null>({ remembersAnswers: true });
  return {
    requestEnrichment(input) {
      const { routeType, title, year, language } = input;
      return enrichments(buildTmdbEnrichmentKey(input), () =>
        service.enrichItemFromTmdb({ routeType, title, year, language }),
      );
    },
    requestCast: (input) =>
      casts(`${buildTitleKey(input)}::${input.limit}`, () => service.fetchTopCast(input)),
    requestTrailer: (input) =>
      trailers(buildTitleKey(input), async () => (await service.fetchTrailerVideoKey(input))?.trim() || null),
  };
}

/** Shared by the lists and the detail page, so that they never look up the same title at the same time. */
export const tmdbRequestDeduper = createTmdbRequestDeduper(appTmdbEnrichmentService);
