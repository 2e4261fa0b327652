import type { ContentType } from '@qelvo/library';
import type { FetchImplementation } from '../contracts';

export interface TmdbEnrichmentServiceOptions {
  /** A read access token or an API key of the film database. Without it, no request is sent. */
  readonly apiKey?: string;
  readonly baseUrl?: string;
  readonly fetchImpl?: FetchImplementation;
}

export interface TmdbRequest {
  readonly path: string;
  /** Empty for a request without a language. */
  readonly language?: string;
  readonly query?: string;
  readonly signal?: AbortSignal;
}

const jsonWebToken = /^[\w-]+\.[\w-]+\.[\w-]+$/;

/** Returns the film database's name for the content type, or null for live channels. */
export const resolveTmdbSection = (routeType: ContentType): 'movie' | 'tv' | null => {
  if (routeType === 'movie') return 'movie';
  return routeType === 'serie' ? 'tv' : null;
};

/**
 * Sends authorised GET requests to the film database: a token goes into a header, an API key into the URL.
 */
export const createTmdbRequester = (apiKey: string, baseUrl: string, fetchImpl?: FetchImplementation) => {
  const base = baseUrl.trim().replace(/\/+$/, '');
  const isToken = jsonWebToken.test(apiKey);
  const headers: Record<string, string> = isToken ? { Authorization: `Bearer ${apiKey}` } : {};

  return ({ path, language, query, signal }: TmdbRequest): Promise<Response> => {
    const request = fetchImpl ?? globalThis.fetch;
    if (!request) throw new Error('Fetch is unavailable.');
    const parameters = new URLSearchParams();
    if (query !== undefined) parameters.set('query', query);
    if (language) parameters.set('language', language);
    if (!isToken) parameters.set('api_key', apiKey);
    const search = parameters.size > 0 ? `?${parameters}` : '';
    return request(`${base}${path}${search}`, { headers, ...(signal && { signal }) });
  };
};

/** Returns the parsed body, or null when it isn't JSON. */
export const readTmdbBody = async (response: Response): Promise<unknown> => {
  const text = await response.text();
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
};
