/*
 * Shows history and search as `ComingPage` notices, without reading any data.
 */
import type { SavedRouteProps, SearchRouteProps } from '@qelvo/shell';
import { ComingPage } from './ComingPage';

export const SavedRoute = ({ t }: SavedRouteProps) => (
  <ComingPage icon="history" title={t('tv.shell.sidebar.category.history')} t={t} />
);

/**
 * The title repeats the user's query; an empty query gives the translated name of the search page.
 */
export const SearchRoute = ({ query, t }: SearchRouteProps) => (
  <ComingPage icon="search" title={query || t('tv.shell.sidebar.tools.search')} t={t} />
);
