import type { BrowseCore, Follower, ItemsState } from '../contracts';
import { closedPlace } from './place';

/**
 * Returns the id of the item to select. It is null if the playlist lacks the item that the route names, so
 * that no other item is selected instead.
 */
function resolveSelectionAfterInitialItemsLoad(list: ItemsState, selectedItemId: string | null) {
  if (selectedItemId && list.indexById.has(selectedItemId)) return selectedItemId;
  return list.routeItem ? list.routeItem.id : (list.ids[0] ?? null);
}

/** Closes the opened playlist if it is gone. If the selected item is gone, selects another one or none. */
export function createSelectionKeeper({ playlists, place, items }: BrowseCore): Pick<Follower, 'follow'> {
  let seen = items.state.get();
  let seenQuery = playlists.state.get().query;

  return {
    follow() {
      const { openedPlaylistId, selectedPlaylistId, selectedItemId, directItem } = place.state.get();
      const { playlists: listed, playlistsById, query, isLoading } = playlists.state.get();
      // When the selected playlist is deleted, the list itself selects the one that is now in its row.
      const isHiddenBySearch = query !== seenQuery && !playlistsById.has(selectedPlaylistId ?? '');
      seenQuery = query;
      const [first] = listed;
      if (first && (!selectedPlaylistId || isHiddenBySearch)) place.update({ selectedPlaylistId: first.id });
      // The playlist of `directItem` may be missing from the list.
      if (openedPlaylistId && !directItem && !isLoading && !playlistsById.has(openedPlaylistId)) {
        place.update(closedPlace);
      }

      const list = items.state.get();
      if (list.ids === seen.ids && list.routeItem === seen.routeItem) return;
      seen = list;
      if (!list.playlistId || directItem) return;
      const nextId = resolveSelectionAfterInitialItemsLoad(list, selectedItemId);
      // Close the detail page, which would otherwise show another item without a check of the parental lock.
      if (nextId !== selectedItemId) {
        place.update({ selectedItemId: nextId, selectedEpisodeId: null, isDetailView: false });
      }
    },
  };
}
