import type { Asset, ContentType, Playlist, Provider, Series } from '@qelvo/library';

/** What both catalogue clients, panel and M3U, can be asked. */
export interface CatalogBrowser {
  listPlaylists(provider: Provider, type: ContentType): Promise<Playlist[]>;
  listAssetsByPlaylist(provider: Provider, playlist: PlaylistReference): Promise<Asset[]>;
  listAssetsByProvider(provider: Provider, type: 'live' | 'movie'): Promise<Asset[]>;
  listSeriesByPlaylist(provider: Provider, playlist: PlaylistReference): Promise<Series[]>;
  listSeriesByProvider(provider: Provider): Promise<Series[]>;
  listEpisodesBySeries(provider: Provider, series: SeriesReference): Promise<Asset[]>;
  /** Settles once a stored copy is gone as well; the memory is clear at once. */
  clearCache(scope?: { readonly providerId?: string }): void | Promise<void>;
}

/** A stored playlist, or a record of the same meaning; an `xtreamId` of 0 or less names the whole provider. */
export type PlaylistReference = Pick<Playlist, 'id' | 'xtreamId' | 'type'> & Partial<Playlist>;
export type SeriesReference = Pick<Series, 'xtreamId'> & Partial<Series>;

/** One HTTP request, as the page's own fetch makes it. */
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
  /** `{status}` of an HTTP failure, `{expirationDate}` of an expired account, or the failure behind this one. */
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
