import type { Asset, ContentType, Playlist, Provider, Series } from '@qelvo/library';

/**
 * Lists a provider's playlists and their content. One implementation is for Xtream servers, the other for M3U
 * lists.
 */
export interface CatalogBrowser {
  listPlaylists(provider: Provider, type: ContentType): Promise<Playlist[]>;
  listAssetsByPlaylist(provider: Provider, playlist: PlaylistReference): Promise<Asset[]>;
  listAssetsByProvider(provider: Provider, type: 'live' | 'movie'): Promise<Asset[]>;
  listSeriesByPlaylist(provider: Provider, playlist: PlaylistReference): Promise<Series[]>;
  listSeriesByProvider(provider: Provider): Promise<Series[]>;
  listEpisodesBySeries(provider: Provider, series: SeriesReference): Promise<Asset[]>;
  /** Forgets the answers in memory immediately. The promise resolves when those in the storage are gone too. */
  clearCache(scope?: { readonly providerId?: string }): void | Promise<void>;
}

/**
 * A stored playlist, or only the fields that identify one. An `xtreamId` of 0 means all items of the
 * provider.
 */
export type PlaylistReference = Pick<Playlist, 'id' | 'xtreamId' | 'type'> & Partial<Playlist>;
export type SeriesReference = Pick<Series, 'xtreamId'> & Partial<Series>;

/** A function that is called like the page's own `fetch`. */
export type FetchImplementation = (input: string, init?: RequestInit) => Promise<Response>;

export type CatalogErrorCode =
  | 'invalid_url'
  | 'network'
  | 'bad_response'
  | 'unreadable_data'
  | 'invalid_request'
  | 'unsupported_provider'
  | 'not_m3u_playlist'
  | 'too_large'
  | 'empty_playlist'
  | 'expired';

class CatalogError extends Error {
  readonly code: CatalogErrorCode;
  /** What else is known of the failure: the original error, or an object such as `{ status }`. */
  readonly details: unknown;

  constructor(code: CatalogErrorCode, message: string, details?: unknown) {
    super(message);
    this.code = code;
    this.details = details;
  }
}

export class ProviderAuthError extends CatalogError {
  override readonly name = 'ProviderAuthError';
}

export class XtreamBrowseError extends CatalogError {
  override readonly name = 'XtreamBrowseError';
}

export class M3uBrowseError extends CatalogError {
  override readonly name = 'M3uBrowseError';
}

export class GuideBrowseError extends CatalogError {
  override readonly name = 'GuideBrowseError';
}
