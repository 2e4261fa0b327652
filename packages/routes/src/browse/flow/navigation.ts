import { isSeriesRecord } from '@qelvo/library';
import { sendAppEvent } from '@qelvo/shell';
import type { BrowseCore, BrowseFlow } from '../contracts';
import { reportFailure } from '../reportFailure';
import {
  browseRouteTypes,
  buildBrowseRoute,
  readCurrentRoute,
  resolveBrowseParentRouteWithPlaylistFallback,
} from './parentRoute';
import { closedPlace } from './place';

/** More items are loaded when the focus is this many rows before the end of the list. */
const itemsBufferRows = 12;

/** Opens and closes playlists and detail pages. */
export function createNavigation(core: BrowseCore, handlePlayChannel: BrowseFlow['handlePlayChannel']) {
  const { input, gate, playlists, place, items } = core;
  let pendingAddress: ReturnType<typeof setTimeout> | undefined;
  // Aborted when the person goes elsewhere. A PIN that is entered after that must not open anything.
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

  function handleItemFocus(id: string, row: number) {
    // The detail page shows `selectedItemId`. Changing it now would open another film or series without a
    // check of the parental lock.
    if (place.state.get().isDetailView) return;
    place.update({ selectedItemId: id, selectedEpisodeId: null });
    if (row > items.state.get().items.length - itemsBufferRows) void items.loadMoreItems();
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
    handleItemFocus(id, row);
    place.update({ selectedItemId: id, isDetailView: true, directItem: null });
    // The route changes after the page is drawn, so that the page appears at once.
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
    place.update({ isDetailView: false, selectedEpisodeId: null });
    const { openedPlaylistId } = place.state.get();
    const { routeType, isDirectDetailRoute, onNavigate } = input.get();
    // Right after the detail page has opened, the route still names only the playlist. Going to the parent of
    // this route would also close the playlist.
    if (isDirectDetailRoute || (mayLeaveScreen && readCurrentRoute().assetId)) goToParent(openedPlaylistId);
    else if (openedPlaylistId) onNavigate(buildBrowseRoute(routeType, openedPlaylistId));
  }

  function closePlaylist(openedPlaylistId: string) {
    cancelOpening();
    place.update(closedPlace);
    goToParent(openedPlaylistId);
  }

  function goBack() {
    const { isDetailView, isGuideExpanded, openedPlaylistId } = place.state.get();
    if (isDetailView) return closeDetail(true);
    if (isGuideExpanded) return place.update({ isGuideExpanded: false, selectedGuideId: null });
    if (openedPlaylistId) closePlaylist(openedPlaylistId);
    else sendAppEvent('qelvo:focus-sidebar');
  }

  async function activateItem(id: string) {
    const item = items.find(id);
    if (!item) return;
    if (input.get().routeType !== 'live' || isSeriesRecord(item)) {
      return openWhenAllowed(gate.mayOpenItem(item), () => showDetail(id));
    }
    place.update({ selectedItemId: id });
    await handlePlayChannel(item);
  }

  return {
    applyPlaylistFocus: (id: string) => place.update({ selectedPlaylistId: id }),
    openPlaylist: (id: string) => openWhenAllowed(gate.mayOpenPlaylist(id), () => showPlaylist(id)),
    handleItemFocus,
    activateItem,
    handleDetailPageClose: () => closeDetail(false),
    goBack,
    cancelOpening,
  };
}
