import type { CatalogItem } from '@qelvo/catalog';
import { createStore, updateStore } from '@qelvo/shell';
import type { BrowseCore, BrowseInput, RouteUnit } from '../contracts';
import { buildKey, createLatestRun } from '../latestRun';
import { resolveDirectDetailLibraryItem } from '../lists/directItem';
import { reportFailure, showError } from '../reportFailure';
import { selectDetailItem } from '../selectors';
import { buildBrowseRoute } from './browseRoute';
import { closedPlace } from './place';
import type { PlayActions } from './play';

/** Returns true if the route's item is opened directly, without the list of its playlist. */
const isDirectRoute = (input: BrowseInput) =>
  Boolean(input.isDirectDetailRoute) ||
  (input.routeType === 'live' && Boolean(input.initialPlayerIntent) && !input.initialPlaylistId);

const resolveItemKey = (input: BrowseInput) =>
  input.initialItemId ? buildKey(input.initialItemId, isDirectRoute(input)) : null;

/** Opens or plays what the route names, if `gate` allows it. */
export function createRouteHydration(core: BrowseCore, actions: PlayActions): RouteUnit {
  const { input, services, gate, playlists, place, items } = core;
  const state = createStore({
    /** The route's item. `opened` is missing until the item was opened, and null if it can't be opened. */
    item: { key: null } as { readonly key: string | null; readonly opened?: CatalogItem | null },
    /** True while the player that the route asks for is being opened. */
    isPlayerDue: false,
  });
  const runPlaylist = createLatestRun();
  const runItem = createLatestRun();
  let wasNamingPlaylist = false;
  /**
   * The last item that a route has asked to play. It is kept when the route changes, so that the item isn't
   * played again when the person goes back to that route.
   */
  let startedItemId: string | null = null;

  function refuse(error: unknown) {
    reportFailure(input, '[browse] the route was not opened', error);
    return null;
  }

  /** Returns the id of the route's playlist if it is to be opened now, else null. */
  function findDuePlaylistId() {
    const id = input.get().initialPlaylistId;
    if (!id || id === place.state.get().openedPlaylistId) return null;
    const { playlistsById, isLoading, errorKey } = playlists.state.get();
    const isGone = !isLoading && !errorKey && !isDirectRoute(input.get());
    return playlistsById.has(id) || isGone ? id : null;
  }

  function findDueItemId() {
    const id = input.get().initialItemId;
    const { key, opened } = state.get().item;
    const isAnswered = opened !== undefined && key === resolveItemKey(input.get());
    if (!id || isAnswered) return null;
    if (isDirectRoute(input.get()) || items.find(id)) return id;
    const { routeItem } = items.state.get();
    const isMissing = routeItem?.askedId === id && routeItem.id === null;
    // No list has the id of a past programme, which the route names while it plays.
    return isMissing && id !== input.get().activePlaybackReferenceId ? id : null;
  }

  /**
   * Called when the route names something that can't be opened. Replaces it with the route of the list that is
   * shown instead: that of a playlist or, if `playlistId` is null, the list of playlists.
   */
  function leaveRoute(playlistId: string | null) {
    const { routeType, onCorrectRoute } = input.get();
    onCorrectRoute(buildBrowseRoute(routeType, playlistId));
  }

  async function applyPlaylist(id: string, signal: AbortSignal) {
    const isListed = playlists.state.get().playlistsById.has(id);
    const isAllowed = isListed && (await gate.mayOpenPlaylist(id).catch(refuse));
    if (signal.aborted) return;
    if (!isAllowed) {
      // A route that names the item directly can open it without its playlist.
      if (!isDirectRoute(input.get())) leaveRoute(null);
      return;
    }
    // If the route's item was opened before its playlist, it must stay open.
    const left = place.state.get().directItem ? {} : closedPlace;
    place.update({ ...left, openedPlaylistId: id, selectedPlaylistId: id });
  }

  function followPlaylist() {
    const id = input.get().initialPlaylistId || null;
    const isNamingPlaylist = id !== null || isDirectRoute(input.get());
    if (wasNamingPlaylist && !isNamingPlaylist) place.update(closedPlace);
    wasNamingPlaylist = isNamingPlaylist;

    const dueId = findDuePlaylistId();
    if (dueId) runPlaylist(dueId, (signal) => applyPlaylist(dueId, signal));
    else runPlaylist(null);
  }

  async function findAllowedItem(itemId: string, signal: AbortSignal) {
    const { routeType, initialPlaylistId: playlistId = null } = input.get();
    const item = isDirectRoute(input.get())
      ? await resolveDirectDetailLibraryItem(services, { routeType, itemId, playlistId })
      : items.find(itemId);
    if (signal.aborted) return null;
    if (!item) showError(input, 'tv.playback.error.unavailable');
    return item && (await gate.mayOpenItem(item)) ? item : null;
  }

  async function applyItem(id: string, signal: AbortSignal) {
    const item = await findAllowedItem(id, signal).catch(refuse);
    if (signal.aborted) return;
    updateStore(state, { item: { ...state.get().item, opened: item } });
    const { routeType, initialPlaylistId = null } = input.get();
    const isDirect = isDirectRoute(input.get());
    if (!item) return leaveRoute(isDirect ? null : initialPlaylistId);

    place.update({
      selectedItemId: item.id,
      isDetailView: routeType !== 'live',
      directItem: isDirect ? item : null,
    });
    if (initialPlaylistId || place.state.get().openedPlaylistId) return;
    place.update({ openedPlaylistId: item.playlistId, selectedPlaylistId: item.playlistId });
  }

  function followItem() {
    const key = resolveItemKey(input.get());
    if (key !== state.get().item.key) {
      // A click opens the detail page before the route names its item, so this page may be open already.
      const { isDetailView, directItem } = place.state.get();
      const shown = isDetailView && !directItem ? selectDetailItem(core) : null;
      const opened = shown && key === buildKey(shown.id, false) ? shown : undefined;
      updateStore(state, { item: { key, opened } });
      if (!opened) place.update({ isDetailView: false, selectedEpisodeId: null, directItem: null });
    }
    const dueId = findDueItemId();
    if (dueId) runItem(key, (signal) => applyItem(dueId, signal));
    else runItem(null);
  }

  function followPlayer() {
    const { initialPlayerIntent, activePlaybackReferenceId } = input.get();
    const { opened } = state.get().item;
    if (!initialPlayerIntent || !opened || opened.id === startedItemId) return;
    startedItemId = opened.id;
    if (opened.id === activePlaybackReferenceId) return;
    updateStore(state, { isPlayerDue: true });
    void actions
      .handlePlayReference(actions.buildReference(opened))
      .finally(() => updateStore(state, { isPlayerDue: false }));
  }

  return {
    state,
    isOpening() {
      const { openedPlaylistId, isDetailView } = place.state.get();
      const { isDirectDetailRoute, initialPlayerIntent, activePlaybackReferenceId } = input.get();
      // Some routes lead directly to a detail page or a player, without showing the playlist's list first.
      const passesList = isDirectDetailRoute || (initialPlayerIntent && !activePlaybackReferenceId);
      if (isDetailView || (openedPlaylistId !== null && !passesList)) return false;
      return state.get().isPlayerDue || findDuePlaylistId() !== null || findDueItemId() !== null;
    },

    follow() {
      followPlaylist();
      followItem();
      followPlayer();
    },
    stop() {
      runPlaylist(null);
      runItem(null);
    },
  };
}
