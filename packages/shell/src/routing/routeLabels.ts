/*
 * Maps screens and stored content types to translation keys. A content type first becomes its
 * browse route, that route picks a key from the table, and the caller's translator turns the key
 * into text.
 */
import type { MessageKey, Translator } from '@qelvo/i18n';
import type { ContentType } from '@qelvo/library';
import type { ScreenName } from '../contracts';

const screenLabelKeys: Record<ScreenName, MessageKey> = {
  live: 'tv.shell.sidebar.category.liveTV',
  movies: 'tv.shell.sidebar.category.movies',
  series: 'tv.shell.sidebar.category.series',
  downloads: 'sidebar.category.downloads',
  history: 'tv.shell.sidebar.category.history',
  favorites: 'tv.shell.sidebar.category.favorites',
  search: 'tv.shell.sidebar.tools.search',
  providers: 'tv.shell.sidebar.tools.iptvProviders',
  settings: 'tv.shell.sidebar.tools.globalSettings',
};

export const getRouteLabelKey = (screen: ScreenName) => screenLabelKeys[screen];

/** Returns the browse route that shows a content type. */
export function getSavedRouteAppRoute(type: ContentType): 'live' | 'movies' | 'series' {
  if (type === 'live') return 'live';
  // Whatever is neither `live` nor `movie` falls through to `series`.
  return type === 'movie' ? 'movies' : 'series';
}

export const getLibraryRouteLabel = (type: ContentType, t: Translator) =>
  t(getRouteLabelKey(getSavedRouteAppRoute(type)));

type SavedRouteKind = 'favorites' | 'history';

/**
 * `as const` keeps the literal type: `history` gives `tv.saved.empty.history`, not just a string.
 */
export const getSavedRouteEmptyKey = (kind: SavedRouteKind) => `tv.saved.empty.${kind}` as const;
