import { useAppSpinnerScope } from '@qelvo/shell';
import { memo } from 'react';
import type { Browse } from './createBrowse';
import { VodDetailPage } from './detail/VodDetailPage';
import { BrowseModalsHost } from './edit/BrowseModalsHost';
import { NoResultsOverlay } from './NoResultsOverlay';
import { SupportStateView } from './SupportStateView';
import { selectIsBlocked, selectView } from './selectors';
import { useBrowseInput, useBrowseValue } from './useBrowse';
import { BrowseCatalogDetailView } from './views/BrowseCatalogDetailView';
import { LivePlaylistDetailView } from './views/LivePlaylistDetailView';
import { PlaylistSelectionView } from './views/PlaylistSelectionView';

const selectIsBusy = (browse: Browse) =>
  selectIsBlocked(browse) || (!browse.input.get().isFullEpgMode && browse.refresh.state.get() !== 'idle');

function useCatalogSpinner(isAskingForPin: boolean) {
  const t = useBrowseInput((input) => input.t);
  const id = useBrowseInput(
    (input) => `remote-catalog:${input.favoritesHub ? 'favorites-' : ''}${input.routeType}`,
  );
  const isBusy = useBrowseValue(selectIsBusy);
  useAppSpinnerScope({ id, active: isBusy && !isAskingForPin, message: t('tv.browse.loading.catalog') });
}

function BrowseRouteLayout() {
  const view = useBrowseValue(selectView);
  switch (view) {
    case 'support':
      return <SupportStateView />;
    case 'playlists':
      return <PlaylistSelectionView />;
    case 'live':
      return <LivePlaylistDetailView />;
    case 'catalog':
      return <BrowseCatalogDetailView />;
    case 'direct-detail':
      return null;
  }
}

/** The layers of the screen. Each one is drawn over those before it. */
export const BrowseRouteRenderer = memo(function BrowseRouteRenderer(props: {
  readonly isAskingForPin: boolean;
}) {
  const isBlocked = useBrowseValue(selectIsBlocked);
  useCatalogSpinner(props.isAskingForPin);
  return (
    <>
      {!isBlocked && <BrowseRouteLayout />}
      <NoResultsOverlay />
      <VodDetailPage />
      <BrowseModalsHost />
    </>
  );
});
