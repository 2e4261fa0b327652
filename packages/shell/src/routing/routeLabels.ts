import type { MessageKey, Translator } from '@qelvo/i18n';
import type { ContentType } from '@qelvo/library';
import type { AppRouteType } from '../contracts';

export const navigationSections = [
  { id: 'home', labelKey: 'tv.shell.sidebar.category.home' },
  { id: 'live', labelKey: 'tv.shell.sidebar.category.liveTV' },
  { id: 'movies', labelKey: 'tv.shell.sidebar.category.movies' },
  { id: 'series', labelKey: 'tv.shell.sidebar.category.series' },
  { id: 'history', labelKey: 'tv.shell.sidebar.category.history' },
  { id: 'favorites', labelKey: 'tv.shell.sidebar.category.favorites' },
  { id: 'search', labelKey: 'tv.shell.sidebar.tools.search' },
  { id: 'providers', labelKey: 'tv.shell.sidebar.tools.iptvProviders' },
  { id: 'settings', labelKey: 'tv.shell.sidebar.tools.globalSettings' },
] as const;

export function getRouteLabelKey(route: AppRouteType): MessageKey {
  if (route === 'downloads') return 'sidebar.category.downloads';
  const section = navigationSections.find(({ id }) => id === route);
  return section?.labelKey ?? 'tv.shell.sidebar.tools.globalSettings';
}

/** Returns the browse route that shows a content type. */
export function getSavedRouteAppRoute(type: ContentType): 'live' | 'movies' | 'series' {
  if (type === 'live') return 'live';
  return type === 'movie' ? 'movies' : 'series';
}

export const getLibraryRouteLabel = (type: ContentType, t: Translator) =>
  t(getRouteLabelKey(getSavedRouteAppRoute(type)));

type SavedRouteKind = 'favorites' | 'history';

export const getSavedRouteEmptyKey = (kind: SavedRouteKind) => `tv.saved.empty.${kind}` as const;
