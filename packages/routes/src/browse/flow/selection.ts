import type { BrowseCore, Follower, ItemsState } from '../contracts';
import { closedPlace } from './place';

/** An item that the address names but the playlist lacks selects nothing, rather than another item. */
function resolveSelectionAfterInitialItemsLoad(list: ItemsState, selectedItemId: string | null) {
  if (selectedItemId && list.indexById.has(selectedItemId)) return selectedItemId;
  return list.addressItem ? list.addressItem.id : (list.ids[0] ?? null);
}

/** Keeps the place on playlists and items that exist. */
export function createSelectionKeeper({ playlists, place, items }: BrowseCore): Pick<Follower, 'follow'> {
  let seen = items.state.get();

  return {
    follow() {
      const { openedPlaylistId, selectedPlaylistId, selectedItemId, directItem } = place.state.get();
      const { playlists: listed, playlistsById, isLoading } = playlists.state.get();
      if (!selectedPlaylistId && listed[0]) place.update({ selectedPlaylistId: listed[0].id });
      // The playlist of an item that stands by itself need not be among those listed.
      if (openedPlaylistId && !directItem && !isLoading && !playlistsById.has(openedPlaylistId)) {
        place.update(closedPlace);
      }

      const list = items.state.get();
      if (list.ids === seen.ids && list.addressItem === seen.addressItem) return;
      seen = list;
      if (!list.playlistId || directItem) return;
      const nextId = resolveSelectionAfterInitialItemsLoad(list, selectedItemId);
      // The page of an item that is gone must not turn into that of another, past that one's lock.
      if (nextId !== selectedItemId) {
        place.update({ selectedItemId: nextId, selectedEpisodeId: null, isDetailView: false });
      }
    },
  };
}
