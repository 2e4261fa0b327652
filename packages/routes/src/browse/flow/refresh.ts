import type { LibrarySortOption, Provider } from '@qelvo/library';
import { createStore, sendAppEvent } from '@qelvo/shell';
import type { BrowseCore, BrowseServices, RefreshState, Unit } from '../contracts';
import { reportFailure } from '../reportFailure';
import { selectLoadState, selectOpenedPlaylist } from '../selectors';

/** Refreshes or sorts the lists. The state is "idle" again when the lists have been loaded. */
export function createRefresh(core: BrowseCore) {
  const { input, services, playlists, sort } = core;
  const state = createStore<RefreshState>('idle');

  const unit: Unit<RefreshState> = {
    state,
    follow() {
      if (state.get() === 'loading' && selectLoadState(core) === 'idle') state.set('idle');
    },
    stop: () => state.set('idle'),
  };

  async function handleRefresh() {
    if (state.get() === 'fetching') return;
    // A playlist that the person made belongs to no provider, so there is nothing to fetch for it.
    const isProviders = selectOpenedPlaylist(core)?.providerId;
    const provider = isProviders ? playlists.state.get().provider : null;
    state.set('fetching');
    try {
      await replaceStoredCatalog(services, provider);
    } catch (error) {
      reportFailure(input, '[browse] not refreshed', error);
    } finally {
      state.set('loading');
    }
  }

  function applySortOption(option: LibrarySortOption) {
    const isAnother = option !== sort.state.get().appliedSortOption;
    sort.apply(option);
    if (isAnother && state.get() === 'idle') state.set('loading');
  }

  return { unit, handleRefresh, applySortOption };
}

async function replaceStoredCatalog({ catalog, forgetGuides }: BrowseServices, provider: Provider | null) {
  forgetGuides();
  try {
    if (provider) await catalog.refreshProviderCatalog(provider);
  } finally {
    // Even a failed refresh can have removed records, so this screen and the sidebar always read them again.
    sendAppEvent('qelvo:reload-playlists', { source: 'providers' });
  }
}
