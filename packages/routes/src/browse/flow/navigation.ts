import { isSeriesRecord } from '@qelvo/library';
import { getSavedRouteAppRoute } from '@qelvo/shell';
import type { BrowseCore, BrowseFlow } from '../contracts';
import { reportFailure } from '../reportFailure';
import { buildBrowseRoute } from './browseRoute';
import { closedPlace } from './place';

/** More items are loaded when the focus is this many rows before the end of the list. */
const itemsBufferRows = 12;

/** Opens playlists and detail pages. They close when the route no longer names them. */
export function createNavigation(core: BrowseCore, handlePlayChannel: BrowseFlow['handlePlayChannel']) {
  const { input, gate, playlists, place, items } = core;
  // Aborted when the person goes elsewhere. A PIN that is entered after that must not open anything.
  let opening = new AbortController();

  function cancelOpening() {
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
    if (favoritesHub) return onOpenPlaylistRoute?.(getSavedRouteAppRoute(playlist.type), id);
    place.update({ ...closedPlace, openedPlaylistId: id, selectedPlaylistId: id });
    onNavigate(buildBrowseRoute(routeType, id));
  }

  function showDetail(id: string) {
    const row = items.state.get().indexById.get(id);
    const { openedPlaylistId } = place.state.get();
    if (row === undefined || !openedPlaylistId) return;
    handleItemFocus(id, row);
    place.update({ selectedItemId: id, isDetailView: true, directItem: null });
    const { routeType, onNavigate } = input.get();
    onNavigate(buildBrowseRoute(routeType, openedPlaylistId, id));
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
    cancelOpening,
  };
}
