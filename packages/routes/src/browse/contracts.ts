import type { CatalogItem, CatalogMaterializationService, XtreamGuideBrowser } from '@qelvo/catalog';
import type { MessageKey } from '@qelvo/i18n';
import type {
  Asset,
  ContentType,
  GuideEntry,
  LibraryDatabase,
  LibrarySortOption,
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
import type { LibraryWrites } from './writes/libraryWrites';
import type { Ids } from './writes/order';

export interface Follower {
  /** Called after any store has changed. Does nothing while what it depends on is the same. */
  follow(): void;
  /** Ends what runs. A later `follow` starts it again. */
  stop(): void;
}

/** One subject of the screen. Only its own operations write its store. */
export interface Unit<State> extends Follower {
  readonly state: Store<State>;
}

/** What the shell hands to the screen. */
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
  ensureDefaultFavoritePlaylists(): Promise<unknown>;
  /** Forgets the programmes that providers have told of. */
  forgetGuides(): void;
}

export type PlaylistScope =
  | { readonly kind: 'favorites'; readonly type?: ContentType }
  | { readonly kind: 'provider'; readonly type: ContentType; readonly providerId: string };

export interface PlaylistsState {
  /** Null in the favourites hub, and while there is none. */
  readonly provider: Provider | null;
  readonly scope: PlaylistScope | null;
  /** Those that match the header's search. The remaining pages come by themselves. */
  readonly playlists: readonly Playlist[];
  readonly playlistsById: ReadonlyMap<string, Playlist>;
  readonly playlistTotalCount: number;
  readonly isLoading: boolean;
  readonly errorKey: MessageKey | null;
  readonly reloadToken: number;
  /** Equals `reloadToken` once the playlists of that reload are there. */
  readonly playlistsReadyToken: number;
}

export interface PlaylistsUnit extends Unit<PlaylistsState> {
  reload(): void;
  /** Shows an edit: another order, a lock, a playlist less. */
  replace(playlists: readonly Playlist[]): void;
  /** Rejects when a page can't be read. */
  ensureAllPlaylistsLoaded(): Promise<readonly Playlist[]>;
}

/** By playlist id: the stored number at first, the exact one as soon as it has been counted. */
export type PlaylistItemCounts = ReadonlyMap<string, number>;

export interface ItemsState {
  /** Whose items these are; null until the opened playlist's first batch is there. */
  readonly playlistId: string | null;
  readonly items: readonly CatalogItem[];
  /** These two keep their identity when records are patched. */
  readonly ids: Ids;
  readonly indexById: ReadonlyMap<string, number>;
  /** Whether items follow the loaded ones. Nobody counts them: that takes as long as the playlist is. */
  readonly hasMore: boolean;
  readonly errorKey: MessageKey | null;
  /** Names what is listed and in which order. A reload keeps it. */
  readonly viewKey: string | null;
  /** Names the first load that this list came from. */
  readonly loadKey: string | null;
  /** The item that the address names, by the id it has in this list; null when the playlist lacks it. */
  readonly addressItem: { readonly askedId: string; readonly id: string | null } | null;
}

export type ItemChange = (item: CatalogItem) => CatalogItem;

export interface ItemsUnit extends Unit<ItemsState> {
  /** A first batch is awaited, perhaps behind the items in view. */
  isLoading(): boolean;
  find(id: string | null): CatalogItem | null;
  /** Does nothing while a batch is being read, or when all are loaded. A failure is a toast. */
  loadMoreItems(): Promise<void>;
  patch(ids: Ids, change: ItemChange): void;
  /** Shows another order, or the list without some of its items. */
  replace(items: readonly CatalogItem[]): void;
}

export interface SortState {
  /** Null: the playlist's own order. Always so for channels. */
  readonly appliedSortOption: LibrarySortOption | null;
  readonly isRead: boolean;
  /** Grows when the list in view is sorted anew. The end of a sort leaves its rows where they are. */
  readonly sortCount: number;
}

export interface SortUnit extends Unit<SortState> {
  /** Sorts by it from now on, also after a restart. */
  apply(option: LibrarySortOption): void;
  /** From now on the playlist's own order counts, which the person has just made of the rows in view. */
  end(): void;
}

export interface SavedState {
  readonly history: readonly SavedReference[];
  /** The title on the detail page, where a favourite playlist holds a copy of it. */
  readonly favoriteId: string | null;
}

export interface SavedUnit extends Unit<SavedState> {
  /** To be called when items have been copied into a favourite playlist. */
  noteCopies(): void;
}

/** Where the person is. */
export interface PlaceState {
  readonly selectedPlaylistId: string | null;
  readonly openedPlaylistId: string | null;
  readonly selectedItemId: string | null;
  /** The selection once it has rested for a moment; at once wherever the list isn't what is in view. */
  readonly previewItemId: string | null;
  /** Only what the person has chosen, until the series' page closes. */
  readonly selectedEpisodeId: string | null;
  readonly selectedGuideId: string | null;
  readonly isGuideExpanded: boolean;
  readonly isDetailView: boolean;
  /** The item of an address that names it without its list. */
  readonly directItem: CatalogItem | null;
}

export interface PlaceUnit extends Unit<PlaceState> {
  /** What opens things is left to `flow`. */
  update(changes: Partial<PlaceState>): void;
}

export interface IntentsState {
  readonly visibleItemIds: Ids;
  readonly hoveredItemId: string | null;
}

/** What the person may want next: the rows in view, and the one under the pointer. */
export interface IntentsUnit extends Unit<IntentsState> {
  /** All that are in view, in the list's order. */
  setVisible(ids: Ids): void;
  handleDesktopItemHoverChange(id: string | null): void;
}

export interface BrowseGate {
  /** Grows with every unlock, lock and change of scope. */
  readonly revision: Store<number>;
  isParentalControlEnabled(): boolean;
  mayOpenPlaylist(id: string): Promise<boolean>;
  mayOpenItem(item: CatalogItem): Promise<boolean>;
  /** To copy or delete: asks when the playlist is locked, and leaves nothing unlocked. */
  mayGiveAway(playlistId: string): Promise<boolean>;
  /** Asks where it must, then hands the reference to the shell as it is. */
  handleGuardedPlayReference(reference: SavedReference, intent?: PlaybackIntent): Promise<void>;
  isPassiveLoadBlockedForItem(item: CatalogItem | null): boolean;
  /** Without asking. Unlike the test above it reads the library, and so sees the lock of a copy's source. */
  mayPreview(channel: CatalogItem): Promise<boolean>;
  /** To be called once a lock that was set or removed shows in the lists. */
  noteLockChange(): void;
}

/** The stores and services that everything else builds on. */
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

/** What spans units. None of these knows the edit modes, and none rejects: a failure is a toast. */
export interface BrowseFlow {
  applyPlaylistFocus(id: string): void;
  openPlaylist(id: string): Promise<void>;
  /** Selects it, and loads more near the end of the list. */
  handleItemFocus(id: string, row: number): void;
  /** Plays a channel; opens the page of a film or series. */
  activateItem(id: string): Promise<void>;
  handleDetailPageClose(): void;
  /** Closes the innermost thing that is open. */
  goBack(): void;
  /** The reference of an item, or of one of its episodes, with the position at which it was left. */
  buildReference(item: CatalogItem, episode?: Asset | null): SavedReference;
  /** Tests the address, merges the history, asks the gate. */
  handlePlayReference(reference: SavedReference, intent?: PlaybackIntent): Promise<void>;
  handlePlayChannel(channel: Asset): Promise<void>;
  /** From the archive where there is one, else the channel as it is on air. */
  handlePlayProgram(channel: Asset, programme: GuideEntry): Promise<void>;
  /** Shows a stored change in the list and on the detail page. */
  mirrorItems(ids: Ids, change: ItemChange): void;
  applySortOption(option: LibrarySortOption): void;
  handleRefresh(): Promise<void>;
}

export interface AddressUnit extends Unit<unknown> {
  /** Nothing is open, and what the address names is about to be: the playlists would only flash by. */
  isOpening(): boolean;
}

export type RefreshState = 'idle' | 'fetching' | 'loading';
