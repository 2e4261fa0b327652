import { isSeriesRecord } from '@qelvo/library';
import { sendAppEvent } from '@qelvo/shell';
import type { BrowseCore, BrowseFlow, BrowseFocusTarget } from '../contracts';
import { reportFailure } from '../reportFailure';
import { selectDetailItem, selectSelectedPlaylist } from '../selectors';
import {
  browseRouteTypes,
  buildBrowseRoute,
  readCurrentRoute,
  resolveBrowseParentRouteWithPlaylistFallback,
} from './parentRoute';
import { closedPlace } from './place';

/** A row this near the end of what is loaded asks for more. */
const itemsBufferRows = 12;

const playlistTarget = (itemId: string, row: number): BrowseFocusTarget => ({
  columnId: 'playlist-grid-0',
  itemId,
  row,
});
const itemTarget = (itemId: string, row: number): BrowseFocusTarget => ({ columnId: 'items', itemId, row });

/** The ways into a playlist and a detail page, and out of them again. */
export function createNavigation(core: BrowseCore, playChannel: BrowseFlow['playChannel']) {
  const { input, gate, playlists, place, items } = core;
  let pendingAddress: ReturnType<typeof setTimeout> | undefined;
  // A question for the PIN may be answered long after the person has gone elsewhere.
  let opening = new AbortController();

  function cancelOpening() {
    clearTimeout(pendingAddress);
    opening.abort();
    opening = new AbortController();
  }

  async function openWhenAllowed(answer: Promise<boolean>, open: () => void) {
    cancelOpening();
    const { signal } = opening;
    try {
      if ((await answer) && !signal.aborted) open();
    } catch (error) {
      reportFailure(input, '[browse] not opened', error);
    }
  }

  function focusItem(id: string, row: number) {
    place.update({ focusTarget: itemTarget(id, row), selectedItemId: id, selectedEpisodeId: null });
    if (row > items.state.get().items.length - itemsBufferRows) void items.loadMoreItems();
  }

  function returnToItem(id: string | null | undefined) {
    const row = items.state.get().indexById.get(id ?? '');
    if (id && row !== undefined) place.update({ selectedItemId: id, focusTarget: itemTarget(id, row) });
  }

  function showPlaylist(id: string) {
    const { favoritesHub, routeType, onNavigate, onOpenPlaylistRoute } = input.get();
    const playlist = playlists.state.get().playlistsById.get(id);
    if (!playlist) return;
    if (favoritesHub) return onOpenPlaylistRoute?.(browseRouteTypes[playlist.type], id);
    place.update({ ...closedPlace, openedPlaylistId: id, selectedPlaylistId: id });
    onNavigate(buildBrowseRoute(routeType, id));
  }

  function showDetail(id: string) {
    const row = items.state.get().indexById.get(id);
    const { openedPlaylistId } = place.state.get();
    if (row === undefined || !openedPlaylistId) return;
    focusItem(id, row);
    place.update({ isDetailView: true, directItem: null });
    // The page is drawn first; its address follows.
    pendingAddress = setTimeout(() => {
      const { routeType, onNavigate } = input.get();
      onNavigate(buildBrowseRoute(routeType, openedPlaylistId, id));
    });
  }

  function goToParent(openedPlaylistId: string | null) {
    const { routeType, onNavigate } = input.get();
    onNavigate(resolveBrowseParentRouteWithPlaylistFallback(readCurrentRoute(), routeType, openedPlaylistId));
  }

  function closeDetail(mayLeaveScreen: boolean) {
    cancelOpening();
    returnToItem(selectDetailItem(core)?.id);
    place.update({ isDetailView: false });
    const { openedPlaylistId } = place.state.get();
    const { routeType, isDirectDetailRoute, onNavigate } = input.get();
    // Until the page's address has followed, the parent would be that of the playlist.
    if (isDirectDetailRoute || (mayLeaveScreen && readCurrentRoute().assetId)) goToParent(openedPlaylistId);
    else if (openedPlaylistId) onNavigate(buildBrowseRoute(routeType, openedPlaylistId));
  }

  function closePlaylist(openedPlaylistId: string) {
    cancelOpening();
    const selected = selectSelectedPlaylist(core);
    const focusTarget =
      selected && playlistTarget(selected.id, playlists.state.get().playlists.indexOf(selected));
    place.update({ ...closedPlace, focusTarget });
    goToParent(openedPlaylistId);
  }

  function goBack() {
    const { isDetailView, isGuideExpanded, selectedEpisodeId, selectedItemId, openedPlaylistId } =
      place.state.get();
    if (isDetailView) return closeDetail(true);
    if (isGuideExpanded) return place.update({ isGuideExpanded: false, selectedGuideId: null });
    if (selectedEpisodeId && selectedItemId) {
      returnToItem(selectedItemId);
      return place.update({ selectedEpisodeId: null });
    }
    if (openedPlaylistId) closePlaylist(openedPlaylistId);
    else sendAppEvent('qelvo:focus-sidebar');
  }

  async function activateItem(id: string) {
    const item = items.find(id);
    if (!item) return;
    if (input.get().routeType !== 'live' || isSeriesRecord(item)) {
      return openWhenAllowed(gate.mayOpenItem(item), () => showDetail(id));
    }
    returnToItem(id);
    await playChannel(item);
  }

  return {
    focusPlaylist: (id: string, row: number) =>
      place.update({ focusTarget: playlistTarget(id, row), selectedPlaylistId: id }),
    openPlaylist: (id: string) => openWhenAllowed(gate.mayOpenPlaylist(id), () => showPlaylist(id)),
    focusItem,
    activateItem,
    closeDetail: () => closeDetail(false),
    goBack,
    cancelOpening,
  };
}
