import { createStore } from '@qelvo/shell';
import { filterSavedReferences } from '../../references/lookups';
import type { BrowseCore, SavedState, Unit } from '../contracts';
import { buildKey, createLatestRun } from '../latestRun';

/** The favourites and the history of the screen's type and provider. */
export function createSavedReferencesState({
  input,
  services: { userState },
  playlists,
}: Pick<BrowseCore, 'input' | 'services' | 'playlists'>): Unit<SavedState> {
  const state = createStore<SavedState>({ favorites: [], history: [] });
  const run = createLatestRun();

  return {
    state,
    follow() {
      const { userStateRevision, routeType } = input.get();
      const { provider, playlistsReadyToken } = playlists.state.get();
      run(buildKey(userStateRevision, provider?.id, playlistsReadyToken), async (signal) => {
        const favorites = filterSavedReferences(await userState.listFavorites(), provider, routeType);
        const history = filterSavedReferences(await userState.listHistory(), provider, routeType);
        if (!signal.aborted) state.set({ favorites, history });
      });
    },
    stop: () => run(null),
  };
}
