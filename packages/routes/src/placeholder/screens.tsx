import type { RemoteCatalogRouteProps, SavedRouteProps, SearchRouteProps } from '@qelvo/shell';
import { ComingPage } from './ComingPage';

const browseIcons = { live: 'live', movie: 'movies', serie: 'series' } as const;

export const RemoteCatalogRoute = ({ routeType, routeTitle, favoritesHub, t }: RemoteCatalogRouteProps) => (
  <ComingPage icon={favoritesHub ? 'favorites' : browseIcons[routeType]} title={routeTitle} t={t} />
);

export const SavedRoute = ({ t }: SavedRouteProps) => (
  <ComingPage icon="history" title={t('tv.shell.sidebar.category.history')} t={t} />
);

export const SearchRoute = ({ query, t }: SearchRouteProps) => (
  <ComingPage icon="search" title={query || t('tv.shell.sidebar.tools.search')} t={t} />
);
