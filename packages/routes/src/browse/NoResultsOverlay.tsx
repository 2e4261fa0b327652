import { Pill, TvIcon, useStore } from '@qelvo/shell';
import type { Browse } from './createBrowse';
import { useHeaderFocus } from './focus/useHeaderFocus';
import { selectOpenedPlaylist, selectView } from './selectors';
import { useBrowse, useBrowseInput, useBrowseValue } from './useBrowse';

const advice = {
  live: 'Try another playlist or refresh the provider to load channels.',
  movie: 'Try another playlist or refresh the provider to load movies.',
  serie: 'Try another playlist or refresh the provider to load series.',
} as const;

function selectHasNoResults(browse: Browse) {
  const view = selectView(browse);
  const { playlistId, items, hasMore } = browse.items.state.get();
  const isListInView = (view === 'live' || view === 'catalog') && !browse.input.get().isFullEpgMode;
  return isListInView && playlistId !== null && items.length === 0 && !hasMore;
}

/** Covers the content area while the opened playlist has nothing to show, and says why. */
export function NoResultsOverlay() {
  const isVisible = useBrowseValue(selectHasNoResults);
  const badge = useBrowseValue((browse) => selectOpenedPlaylist(browse)?.name);
  const errorKey = useStore(useBrowse().items.state, (state) => state.errorKey);
  const { t, routeType } = useBrowseInput((input) => input);
  useHeaderFocus(isVisible);
  if (!isVisible) return null;
  return (
    <div className="app-shell__no-results-overlay">
      <div className="app-shell__empty" role="status" aria-live="polite" aria-atomic="true">
        <TvIcon name="search" />
        {badge && <Pill>{badge}</Pill>}
        <h2>{t(errorKey ?? 'tv.browse.empty.items')}</h2>
        <p>{advice[routeType]}</p>
      </div>
    </div>
  );
}
