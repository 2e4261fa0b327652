import type { CatalogItem, CatalogMaterializationService, XtreamGuideBrowser } from '@qelvo/catalog';
import type { MessageKey } from '@qelvo/i18n';
import type {
  Asset,
  ContentType,
  GuideEntry,
  Ids,
  LibraryDatabase,
  LibrarySortOption,
  LibraryWrites,
  Playlist,
  Provider,
  SavedReference,
  StorageAdapter,
  UserStateStore,
} from '@qelvo/library';
import type { PlaybackIntent } from '@qelvo/playback';
import type { RemoteCatalogRouteProps, Store } from '@qelvo/shell';
import type { ListMemory } from './lists/listMemory';
import type { FilmDatabase } from './tmdb/app';

export interface Follower {
  /** Called after any store has changed. Does nothing while the stores it depends on are unchanged. */
  follow(): void;
  /** Ends running loads. A later `follow` starts them again. */
  stop(): void;
}

/** One part of the screen's state. Only the unit's own operations may change `state`. */
export interface Unit<State> extends Follower {
  readonly state: Store<State>;
}

export type BrowseInput = RemoteCatalogRouteProps;

export interface BrowseServices {
  readonly library: LibraryDatabase;
  readonly catalog: CatalogMaterializationService;
  readonly userState: UserStateStore;
  readonly storage: StorageAdapter;
  readonly writes: LibraryWrites;
  readonly memory: ListMemory;
  readonly filmDatabase: FilmDatabase;
  readonly guides: Pick<XtreamGuideBrowser, 'listCurrentAndNext' | 'listAll'>;
  /** Empties the cache of the programme guide, so that the guide is loaded again. */
  forgetGuides(): void;
}

export type PlaylistScope =
  | { readonly kind: 'favorites'; readonly type?: ContentType }
  | { readonly kind: 'provider'; readonly type: ContentType; readonly providerId: string };

export interface PlaylistsState {
  /** Null on the Favorites screen, and until a provider is added. */
  readonly provider: Provider | null;
  readonly scope: PlaylistScope | null;
  /** The playlists that match the header's search. The first ones appear at once, the others later. */
  readonly playlists: readonly Playlist[];
  readonly playlistsById: ReadonlyMap<string, Playlist>;
  readonly playlistTotalCount: number;
  /** The search that these playlists match, or "" when no search hides any. */
  readonly query: string;
  readonly isLoading: boolean;
  readonly errorKey: MessageKey | null;
  readonly reloadToken: number;
  /** Equals `reloadToken` when the playlists have been loaded again after the last `reload`. */
  readonly playlistsReadyToken: number;
}

export interface PlaylistsUnit extends Unit<PlaylistsState> {
  reload(): void;
  /** Replaces the shown playlists after an edit, such as a move, a lock or a deletion. */
  replace(playlists: readonly Playlist[]): void;
  /** Rejects when the playlists can't be read. */
  ensureAllPlaylistsLoaded(): Promise<readonly Playlist[]>;
}

/** Item counts by playlist id. At first these are the provider's counts, and later the exact ones. */
export type PlaylistItemCounts = ReadonlyMap<string, number>;

export interface ItemsState {
  /** The playlist of these items. Null until the first items of the opened playlist are loaded. */
  readonly playlistId: string | null;
  readonly items: readonly CatalogItem[];
  /** `ids` and `indexById` stay the same objects when `patch` changes items. */
  readonly ids: Ids;
  readonly indexById: ReadonlyMap<string, number>;
  /**
   * True if the playlist has more items than are loaded. They aren't counted, because that would take long.
   */
  readonly hasMore: boolean;
  readonly errorKey: MessageKey | null;
  /** Changes with the playlist, the search and the sort, but not with a reload. */
  readonly viewKey: string | null;
  /** Changes whenever `viewKey` changes, and also with every reload. */
  readonly loadKey: string | null;
  /**
   * `askedId` is the item id in the route or, after a search, the id of the selected item. `id` is the id of
   * the item that was found, else null. The two differ if that item is a copy in a favourite playlist.
   */
  readonly routeItem: { readonly askedId: string; readonly id: string | null } | null;
}

export type ItemChange = (item: CatalogItem) => CatalogItem;

export interface ItemsUnit extends Unit<ItemsState> {
  /** Returns true while the first items are being loaded, even if the old ones are still shown. */
  isLoading(): boolean;
  find(id: string | null): CatalogItem | null;
  /** Does nothing while items are being loaded, or when all are loaded. A failure is shown as a toast. */
  loadMoreItems(): Promise<void>;
  /** Returns true if the item is shown at the top of the list, although its place is further down. */
  isEarly(id: string): boolean;
  /**
   * Must be called when the person has moved the item: `isEarly` then returns false for it. Returns what
   * `isEarly` has returned before.
   */
  settle(id: string): boolean;
  patch(ids: Ids, change: ItemChange): void;
  /** Replaces the shown items after a move or a deletion. */
  replace(items: readonly CatalogItem[]): void;
}

export interface SortState {
  /** Null means the playlist's own order. Channels always have that order. */
  readonly appliedSortOption: LibrarySortOption | null;
  readonly isRead: boolean;
  /** Grows when `apply` sets another option, because the list must then begin at its top. */
  readonly sortCount: number;
}

export interface SortUnit extends Unit<SortState> {
  /** Sorts by `option` from now on, also after a restart. */
  apply(option: LibrarySortOption): void;
  /**
   * Goes back to the playlist's own order. Called after a move, which stores the visible order as the
   * playlist's own.
   */
  end(): void;
}

export interface SavedState {
  readonly history: readonly SavedReference[];
  /**
   * The id of the film or series on the detail page if a favourite playlist holds a copy of it, else null.
   */
  readonly favoriteId: string | null;
}

export interface SavedUnit extends Unit<SavedState> {
  /** To be called when items have been copied into a favourite playlist. */
  noteCopies(): void;
}

export interface PlaceState {
  readonly selectedPlaylistId: string | null;
  readonly openedPlaylistId: string | null;
  readonly selectedItemId: string | null;
  /** Follows `selectedItemId` after a short delay in a list, and at once elsewhere. */
  readonly previewItemId: string | null;
  /** The episode that the person has chosen. Null again when the series' page closes. */
  readonly selectedEpisodeId: string | null;
  readonly selectedGuideId: string | null;
  readonly isGuideExpanded: boolean;
  readonly isDetailView: boolean;
  /** The item of a route that opens an item directly, without the list of its playlist. Else null. */
  readonly directItem: CatalogItem | null;
}

export interface PlaceUnit extends Unit<PlaceState> {
  /** Only changes the state. It never asks for the PIN, even if the playlist or item is locked. */
  update(changes: Partial<PlaceState>): void;
}

export interface IntentsState {
  readonly visibleItemIds: Ids;
  readonly hoveredItemId: string | null;
}

/** The items that the person will probably open next: the rows in view and the row under the pointer. */
export interface IntentsUnit extends Unit<IntentsState> {
  /** Takes the ids of all rows in view, in the list's order. */
  setVisible(ids: Ids): void;
  handleDesktopItemHoverChange(id: string | null): void;
}

export interface BrowseGate {
  /** Grows when something is locked or unlocked, and when another playlist is opened. */
  readonly revision: Store<number>;
  isParentalControlEnabled(): boolean;
  mayOpenPlaylist(id: string): Promise<boolean>;
  mayOpenItem(item: CatalogItem): Promise<boolean>;
  /** Call this before copying, unlocking or deleting playlists. Asks for the PIN if one of them is locked. */
  mayGiveAway(playlistIds: Ids): Promise<boolean>;
  /** Plays the reference. If it is locked, asks for the PIN first. */
  handleGuardedPlayReference(reference: SavedReference, intent?: PlaybackIntent): Promise<void>;
  isPassiveLoadBlockedForItem(item: CatalogItem | null): boolean;
  /**
   * Returns false if the lock forbids the preview, and never asks for the PIN. Unlike
   * `isPassiveLoadBlockedForItem` it also checks the lock of the item from which the channel was copied.
   */
  mayPreview(channel: CatalogItem): Promise<boolean>;
  /** Must be called after a lock was set or removed, once the lists show the change. */
  noteLockChange(): void;
}

export interface BrowseCore {
  readonly input: Store<BrowseInput>;
  readonly services: BrowseServices;
  readonly gate: BrowseGate;
  readonly playlists: PlaylistsUnit;
  readonly counts: Unit<PlaylistItemCounts>;
  readonly place: PlaceUnit;
  readonly sort: SortUnit;
  readonly items: ItemsUnit;
  readonly saved: SavedUnit;
  readonly intents: IntentsUnit;
}

/** Actions that concern several units. None of them rejects: a failure is shown as a toast. */
export interface BrowseFlow {
  applyPlaylistFocus(id: string): void;
  openPlaylist(id: string): Promise<void>;
  /** Selects the item. If `row` is near the end of the list, also loads more items. */
  handleItemFocus(id: string, row: number): void;
  /** Plays a channel; opens the page of a film or series. */
  activateItem(id: string): Promise<void>;
  /**
   * Returns the reference of the item, or of its `episode`, with the position at which playing was stopped.
   */
  buildReference(item: CatalogItem, episode?: Asset | null): SavedReference;
  /** Plays the reference from its saved position. If it is locked, asks for the PIN first. */
  handlePlayReference(reference: SavedReference, intent?: PlaybackIntent): Promise<void>;
  handlePlayChannel(channel: Asset): Promise<void>;
  /** Plays a past programme if the provider still offers it, else plays the channel live. */
  handlePlayProgram(channel: Asset, programme: GuideEntry): Promise<void>;
  /** Shows a change in the list and on the detail page. The change must already be stored. */
  mirrorItems(ids: Ids, change: ItemChange): void;
  applySortOption(option: LibrarySortOption): void;
  handleRefresh(): Promise<void>;
}

export interface RouteUnit extends Unit<unknown> {
  /** True while the route's playlist or item is being opened. The list of playlists is not shown then. */
  isOpening(): boolean;
}

export type RefreshState = 'idle' | 'fetching' | 'loading';
