import type { CatalogItem } from '@qelvo/catalog';
import type { BrowseCore, Follower } from '../contracts';
import { buildKey, createLatestRun } from '../latestRun';
import { resolveDirectDetailLibraryItem } from '../lists/directItem';
import { showError } from '../reportFailure';
import { isDirectAddress, selectDetailItem } from '../selectors';
import { closedPlace } from './place';
import type { PlayActions } from './play';

/** Opens, selects and plays what the address names: each once, and only when the gate says yes. */
export function createRouteHydration(core: BrowseCore, actions: PlayActions): Follower {
  const { input, services, gate, playlists, place, items } = core;
  const runPlaylist = createLatestRun();
  const runItem = createLatestRun();
  let wasNamingPlaylist = false;
  let lastItemKey: string | null = null;
  let answeredPlaylistId: string | null = null;
  let answeredItemKey: string | null = null;
  /** The address's item, once the gate has let it through. */
  let allowedItem: CatalogItem | null = null;
  let startedItemId: string | null = null;

  function followPlaylist() {
    const id = input.get().initialPlaylistId || null;
    const isNamingPlaylist = id !== null || isDirectAddress(input.get());
    if (wasNamingPlaylist && !isNamingPlaylist) place.update(closedPlace);
    wasNamingPlaylist = isNamingPlaylist;

    // A click opens the playlist before the address names it.
    if (!id || id === place.state.get().openedPlaylistId) answeredPlaylistId = id;
    const isDue = id && id !== answeredPlaylistId && playlists.state.get().playlistsById.has(id);
    runPlaylist(isDue ? id : null, async (signal) => {
      const isAllowed = id !== null && (await gate.mayOpenPlaylist(id));
      if (signal.aborted) return;
      answeredPlaylistId = id;
      if (!isAllowed) return;
      // The item of the same address may have been quicker.
      const left = place.state.get().directItem ? {} : closedPlace;
      place.update({ ...left, openedPlaylistId: id, selectedPlaylistId: id });
    });
  }

  async function readDirectItem(itemId: string, signal: AbortSignal) {
    const { routeType, initialPlaylistId: playlistId = null } = input.get();
    const item = await resolveDirectDetailLibraryItem(services, { routeType, itemId, playlistId });
    if (!item && !signal.aborted) showError(input, 'tv.playback.error.unavailable');
    return item;
  }

  function showItem(item: CatalogItem, isDirect: boolean) {
    const { routeType, initialPlaylistId } = input.get();
    place.update({ selectedItemId: item.id, isDetailView: routeType !== 'live' });
    if (!isDirect) return;
    place.update({ directItem: item });
    if (initialPlaylistId || place.state.get().openedPlaylistId) return;
    place.update({ openedPlaylistId: item.playlistId, selectedPlaylistId: item.playlistId });
  }

  function followItem() {
    const id = input.get().initialItemId || null;
    const isDirect = isDirectAddress(input.get());
    const key = id && buildKey(id, isDirect);
    if (key !== lastItemKey) {
      lastItemKey = key;
      // A click opens the page before the address names it.
      const { isDetailView, directItem } = place.state.get();
      const isShown = isDetailView && !isDirect && !directItem && selectDetailItem(core)?.id === id;
      answeredItemKey = isShown ? key : null;
      allowedItem = isShown ? selectDetailItem(core) : null;
      if (!isShown) place.update({ isDetailView: false, directItem: null });
    }

    const isDue = id && key !== answeredItemKey && (isDirect || items.find(id));
    runItem(isDue ? key : null, async (signal) => {
      const item = id && isDirect ? await readDirectItem(id, signal) : items.find(id);
      const isAllowed = item !== null && !signal.aborted && (await gate.mayOpenItem(item));
      if (signal.aborted) return;
      answeredItemKey = key;
      if (!isAllowed) return;
      allowedItem = item;
      showItem(item, isDirect);
      followPlayer();
    });
  }

  function followPlayer() {
    const { initialPlayerIntent, activePlaybackReferenceId } = input.get();
    if (!initialPlayerIntent || !allowedItem || allowedItem.id === startedItemId) return;
    startedItemId = allowedItem.id;
    if (allowedItem.id !== activePlaybackReferenceId) void actions.play(actions.buildReference(allowedItem));
  }

  return {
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
