import type { Lock } from './locks';
import type {
  Asset,
  ContentType,
  GuideEntry,
  LibrarySnapshot,
  Playlist,
  Provider,
  SavedReference,
  Series,
} from './records';

/** Stores texts under keys, for example in `localStorage` or IndexedDB. */
export interface StorageAdapter {
  readonly kind: 'memory' | 'object-database' | 'small-store';
  readonly capabilities: {
    readonly persistent: boolean;
    readonly supportsEnumeration: boolean;
    readonly suitedFor2018TvBaseline: boolean;
  };
  getItem(key: string): Promise<string | null>;
  setItem(key: string, value: string): Promise<void>;
  removeItem(key: string): Promise<void>;
  listKeys(prefix?: string): Promise<string[]>;
}

export type LibrarySortOption = 'name-asc' | 'name-desc' | 'added-asc' | 'added-desc';

export interface LibraryPageOptions {
  /** When absent or null, the items come in the playlist's own order. */
  readonly sortOption?: LibrarySortOption | null;
  readonly query?: string;
  /** How many items to skip. With a `query`, only the matching items are counted. */
  readonly offset?: number;
  /** The largest number of items to read. With 0 or less, nothing is read. */
  readonly limit?: number;
}

export type LibrarySearchOptions = Pick<LibraryPageOptions, 'offset' | 'limit'> & {
  readonly type?: ContentType;
};
type QueryOptions = Pick<LibraryPageOptions, 'query'>;
type PagingOptions = Pick<LibraryPageOptions, 'offset' | 'limit'>;
type FilteredPage = Omit<LibraryPageOptions, 'sortOption'>;

interface Writable<T> {
  getById(id: string): Promise<T | null>;
  upsert(record: T): Promise<void>;
  upsertMany(records: readonly T[]): Promise<void>;
  remove(id: string): Promise<void>;
}

interface PlaylistItemCollection<T> extends Writable<T> {
  /** Returns the playlist's items whose whole name is `name`. Upper and lower case make no difference. */
  listByName(playlistId: string, name: string): Promise<T[]>;
  removeMany(ids: readonly string[]): Promise<void>;
  listByIdPrefix(prefix: string): Promise<T[]>;
}

export interface ProviderCollection extends Writable<Provider> {
  list(): Promise<Provider[]>;
  getActive(): Promise<Provider | null>;
  count(): Promise<number>;
  setActive(providerId: string): Promise<void>;
}

export interface PlaylistCollection extends Writable<Playlist> {
  list(): Promise<Playlist[]>;
  listFavorites(type?: ContentType | null, options?: FilteredPage): Promise<Playlist[]>;
  /** When `providerId` is null, returns the user's own and favourite playlists. */
  listByProviderAndType(
    providerId: string | null,
    types?: readonly ContentType[] | null,
    options?: FilteredPage,
  ): Promise<Playlist[]>;
  countFavorites(type?: ContentType | null, options?: QueryOptions): Promise<number>;
  countByProviderAndType(
    providerId: string | null,
    type?: ContentType | null,
    options?: QueryOptions,
  ): Promise<number>;
  search(query: string, options?: PagingOptions): Promise<Playlist[]>;
}

export interface AssetCollection extends PlaylistItemCollection<Asset> {
  listByPlaylist(playlistId: string, options?: LibraryPageOptions): Promise<Asset[]>;
  listEpisodesBySeries(seriesId: string, options?: PagingOptions): Promise<Asset[]>;
  listByType(type: ContentType, options?: PagingOptions): Promise<Asset[]>;
  countByPlaylist(playlistId: string, type: ContentType, options?: QueryOptions): Promise<number>;
  deleteForPlaylist(playlistId: string, type: ContentType): Promise<void>;
  search(query: string, options?: LibrarySearchOptions): Promise<Asset[]>;
}

export interface SeriesCollection extends PlaylistItemCollection<Series> {
  list(options?: PagingOptions): Promise<Series[]>;
  getByPlaylistAndSourceSeriesId(playlistId: string, sourceSeriesId: string): Promise<Series | null>;
  listByPlaylist(playlistId: string, options?: LibraryPageOptions): Promise<Series[]>;
  countByPlaylist(playlistId: string, options?: QueryOptions): Promise<number>;
  deleteForPlaylist(playlistId: string): Promise<void>;
  search(query: string, options?: PagingOptions): Promise<Series[]>;
}

export interface GuideCollection {
  listByChannel(channelId: string): Promise<GuideEntry[]>;
  replaceForChannel(channelId: string, entries: readonly GuideEntry[]): Promise<void>;
  removeByChannel(channelId: string): Promise<void>;
}

/** Selects the items whose ids come after `after`, up to and including `upTo`. Null sets no limit. */
export interface IdSpan {
  readonly after: string | null;
  readonly upTo: string | null;
}

/**
 * Operations that change many records at once. `upsertPlaylists` and those that replace records store what a
 * provider has sent: the library's locks say which of the records are protected.
 */
export interface LibraryStore {
  activateProvider(providerId: string): Promise<void>;
  /** Removes the provider's playlists, assets and series; the provider itself stays. */
  clearProviderData(providerId: string): Promise<void>;
  upsertPlaylists(playlists: readonly Playlist[]): Promise<void>;
  upsertAssets(assets: readonly Asset[]): Promise<void>;
  upsertSeries(series: readonly Series[]): Promise<void>;
  upsertEpisodes(episodes: readonly Asset[]): Promise<void>;
  replaceAssetsForPlaylist(playlistId: string, type: ContentType, assets: readonly Asset[]): Promise<void>;
  replaceSeriesForPlaylist(playlistId: string, series: readonly Series[]): Promise<void>;
  /** When `providerId` is null, replaces the assets in the user's own and favourite playlists. */
  replaceAssetsForProviderAndType(
    providerId: string | null,
    type: ContentType,
    assets: readonly Asset[],
    /** Replaces only assets with ids in this span, so that a long list can be replaced in several steps. */
    span?: IdSpan,
  ): Promise<void>;
  /** Resolves with the ids of the series that it removed. */
  replaceSeriesForProvider(
    providerId: string | null,
    series: readonly Series[],
    span?: IdSpan,
  ): Promise<string[]>;
  /**
   * Deletes a playlist, its items, and the episodes of its series. Resolves with the ids of these series. If
   * the app is closed before the end, IndexedDB deletes nothing.
   */
  deletePlaylistWithItems(playlistId: string): Promise<string[]>;
  deleteAssetsForPlaylist(playlistId: string, type: ContentType): Promise<void>;
  deleteEpisodesForSeriesInPlaylist(playlistId: string): Promise<void>;
  deleteSeriesForPlaylist(playlistId: string): Promise<void>;
}

/**
 * Where the records are stored. `object-database`: in IndexedDB. `key-value`: as JSON texts. `fallback`: also
 * as JSON texts, but only because IndexedDB can't be opened. The records in IndexedDB stay there, unread.
 */
export type LibraryLayout = 'object-database' | 'key-value' | 'fallback';

export interface LibraryDatabase {
  readonly adapter: StorageAdapter;
  readonly storage: { readonly namespace: string; readonly version: number };
  readonly providers: ProviderCollection;
  readonly playlists: PlaylistCollection;
  readonly assets: AssetCollection;
  readonly series: SeriesCollection;
  readonly guides: GuideCollection;
  readonly libraryStore: LibraryStore;
  /** Opens the library first if it isn't open yet. */
  getLayout(): Promise<LibraryLayout>;
  /**
   * Returns all parental locks, even those of removed records, because a provider's records may be removed
   * and stored again.
   */
  listLocks(): Promise<Lock[]>;
  /**
   * Changes the locks of records that aren't stored. To lock or unlock a stored record, write it with another
   * `isProtected` instead.
   */
  changeLocks(change: (locks: readonly Lock[]) => readonly Lock[]): Promise<void>;
  exportSnapshot(): Promise<LibrarySnapshot>;
  /**
   * Replaces all records, or removes them if `snapshot` is null. The locks of removed records stay, because
   * these records may be stored again.
   */
  importSnapshot(snapshot: LibrarySnapshot | null): Promise<void>;
}

/** The watch history, and the favourites that older versions of the app stored. */
export interface UserStateStore {
  listFavorites(): Promise<SavedReference[]>;
  listHistory(limit?: number): Promise<SavedReference[]>;
  isFavorite(referenceId: string): Promise<boolean>;
  toggleFavorite(reference: SavedReference): Promise<boolean>;
  addHistory(reference: SavedReference): Promise<void>;
  clearFavorites(): Promise<void>;
  clearHistory(): Promise<void>;
}
