import type { Playlist } from '@qelvo/library';
import { createStore, updateStore } from '@qelvo/shell';
import type { BrowseCore, BrowseInput, PlaylistScope, PlaylistsState, PlaylistsUnit } from '../contracts';
import { buildKey, createLatestRun } from '../latestRun';
import { reportFailure } from '../reportFailure';
import {
  countPlaylistsForScope,
  mergePlaylistPages,
  noSource,
  type PlaylistSource,
  type PlaylistsRequest,
  playlistPageSize,
  readPlaylistPageForScope,
  resolvePlaylistSource,
} from './readPlaylists';
import { ensureMinimumLoadingDuration, waitForNextTask } from './waiting';

function resolveRequest(input: BrowseInput): PlaylistsRequest {
  const playlistId = input.initialPlaylistId || null;
  return {
    isFavoritesHub: Boolean(input.favoritesHub),
    routeType: input.routeType,
    playlistId,
    directItemId: (input.isDirectDetailRoute && input.initialItemId) || null,
    // While a playlist is open, the header's query searches its items, not the playlists.
    query: playlistId ? '' : input.playlistSearchQuery.trim(),
  };
}

const listed = (playlists: readonly Playlist[]) => ({
  playlists,
  playlistsById: new Map(playlists.map((playlist) => [playlist.id, playlist])),
});

/** What is needed to load more playlists of the visible list. */
interface Paging {
  readonly scope: PlaylistScope;
  readonly query: string;
  readonly isPlain: boolean;
  readonly signal: AbortSignal;
  nextOffset: number;
  running: Promise<void> | null;
}

export function createBrowsePlaylistState({
  input,
  services,
}: Pick<BrowseCore, 'input' | 'services'>): PlaylistsUnit {
  const state = createStore<PlaylistsState>({
    ...listed([]),
    provider: null,
    scope: null,
    playlistTotalCount: 0,
    query: '',
    isLoading: true,
    errorKey: null,
    reloadToken: 0,
    playlistsReadyToken: -1,
  });
  const run = createLatestRun();
  let askedKey: string | null = null;
  let paging: Paging | null = null;

  async function readRemainingPages(from: Paging) {
    const { scope, query, signal } = from;
    while (!signal.aborted && from.nextOffset < state.get().playlistTotalCount) {
      const offset = from.nextOffset;
      const page = await readPlaylistPageForScope(services, scope, {
        offset,
        limit: playlistPageSize,
        query,
      });
      if (signal.aborted) return;
      from.nextOffset = page.length > 0 ? from.nextOffset + page.length : Number.POSITIVE_INFINITY;
      updateStore(state, listed(mergePlaylistPages(state.get().playlists, page)));
    }
  }

  async function ensureAllPlaylistsLoaded() {
    const from = paging;
    if (from) {
      from.running ??= readRemainingPages(from).finally(() => (from.running = null));
      await from.running;
    }
    return state.get().playlists;
  }

  async function readFirstPage(
    { provider, scope, named }: PlaylistSource,
    query: string,
    isSearchOver: boolean,
  ) {
    if (!scope) return { ...listed([]), playlistTotalCount: 0, pageLength: 0 };
    if (provider && scope.kind === 'provider')
      await services.catalog.ensureProviderPlaylistsImported(provider);
    const count = await countPlaylistsForScope(services, scope, query);
    // After a reload or a search, the row that had the focus must be there again, however far down it is.
    const limit = isSearchOver ? count : Math.max(playlistPageSize, state.get().playlists.length);
    const page = await readPlaylistPageForScope(services, scope, { offset: 0, limit, query });
    const playlists =
      named && !page.some(({ id }) => id === named.id) ? mergePlaylistPages(page, [named]) : page;
    return {
      ...listed(playlists),
      playlistTotalCount: Math.max(count, playlists.length),
      pageLength: page.length,
    };
  }

  async function load(request: PlaylistsRequest, signal: AbortSignal) {
    const startedAt = Date.now();
    const done = { isLoading: false, playlistsReadyToken: state.get().reloadToken };
    const linger = () =>
      ensureMinimumLoadingDuration(startedAt, input.get().timingProfile.minimumLoadingIndicatorMs);
    const isSearchOver = !request.query && Boolean(paging?.query);
    paging = null;
    updateStore(state, { isLoading: true, errorKey: null });
    await waitForNextTask();

    let source = noSource;
    try {
      source = await resolvePlaylistSource(services, request);
      if (signal.aborted) return;
      const { pageLength, ...list } = await readFirstPage(source, request.query, isSearchOver);
      await linger();
      if (signal.aborted) return;
      const { provider, scope, isPlain } = source;
      paging = scope && {
        scope,
        isPlain,
        query: request.query,
        signal,
        nextOffset: pageLength,
        running: null,
      };
      updateStore(state, { ...list, ...done, provider, scope, query: request.query });
      await ensureAllPlaylistsLoaded().catch((error: unknown) => {
        if (!signal.aborted) reportFailure(input, 'Failed to load more playlists', error);
      });
    } catch (error) {
      await linger();
      if (signal.aborted) return;
      const errorKey = reportFailure(input, 'Failed to load the playlists', error);
      const { provider } = source;
      updateStore(state, { ...listed([]), ...done, provider, scope: null, playlistTotalCount: 0, errorKey });
    }
  }

  /**
   * Returns true if this request needs no new load, for example because the person has only opened one of the
   * listed playlists.
   */
  function isAnswered({ playlistId, directItemId, query }: PlaylistsRequest) {
    const { playlistsById, reloadToken, playlistsReadyToken } = state.get();
    if (!paging?.isPlain || paging.query !== query || reloadToken !== playlistsReadyToken) return false;
    return playlistId ? playlistsById.has(playlistId) : !directItemId;
  }

  return {
    state,
    ensureAllPlaylistsLoaded,

    follow() {
      const request = resolveRequest(input.get());
      const key = buildKey(state.get().reloadToken, request.playlistId, request.directItemId, request.query);
      if (key === askedKey) return;
      askedKey = key;
      if (isAnswered(request)) return;
      run(null);
      run(key, (signal) => load(request, signal));
    },

    stop() {
      run(null);
      askedKey = null;
      paging = null;
    },

    reload() {
      services.memory.forgetAll();
      updateStore(state, { reloadToken: state.get().reloadToken + 1 });
    },

    replace(playlists) {
      const { playlists: before, playlistTotalCount } = state.get();
      const removedCount = before.length - playlists.length;
      if (paging) paging.nextOffset -= removedCount;
      updateStore(state, { ...listed(playlists), playlistTotalCount: playlistTotalCount - removedCount });
    },
  };
}
