import { createItemStore, type Playlist } from '@qelvo/library';
import { createStore } from '@qelvo/shell';
import type { BrowseCore, PlaylistItemCounts, Unit } from '../contracts';
import { createLatestRun } from '../latestRun';
import { waitForIdleSlice } from './waiting';

const playlistCountsBatchSize = 2;
const playlistCountsInitialIdleDelayMs = 300;
const idleSliceMs = 40;

/** Counts the items of playlists while the list of playlists is visible and the app is idle. */
export function createPlaylistCounts(
  core: Pick<BrowseCore, 'services' | 'playlists' | 'place'>,
): Unit<PlaylistItemCounts> {
  const { library, memory } = core.services;
  const items = createItemStore(library);
  const state = createStore<PlaylistItemCounts>(new Map());
  const run = createLatestRun();
  let counted: readonly Playlist[] | null = null;

  function show(playlists: readonly Playlist[]) {
    const counts = new Map<string, number>();
    for (const { id, itemCount } of playlists) {
      // The library counts 0 items until a playlist's items are fetched. Until then, `itemCount` from the
      // provider is shown.
      counts.set(id, memory.getCount(id) || itemCount || 0);
    }
    state.set(counts);
  }

  async function count(playlists: readonly Playlist[], signal: AbortSignal) {
    show(playlists);
    const missing = playlists.filter(({ id }) => memory.getCount(id) === undefined);
    for (let start = 0; start < missing.length; start += playlistCountsBatchSize) {
      await waitForIdleSlice(start === 0 ? playlistCountsInitialIdleDelayMs : idleSliceMs);
      if (signal.aborted) return;
      await Promise.all(
        missing
          .slice(start, start + playlistCountsBatchSize)
          .map((playlist) => memory.getOrLoadPlaylistItemCount(playlist.id, () => items.count(playlist))),
      );
      if (signal.aborted) return;
      show(playlists);
    }
  }

  function stop() {
    run(null);
    counted = null;
  }

  return {
    state,
    stop,
    follow() {
      // Counting must not delay the items of an opened playlist.
      if (core.place.state.get().openedPlaylistId) return stop();
      const { playlists } = core.playlists.state.get();
      if (playlists === counted) return;
      stop();
      counted = playlists;
      run('counts', (signal) => count(playlists, signal));
    },
  };
}
