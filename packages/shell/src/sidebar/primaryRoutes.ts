/*
 * Defines which tiles the sidebar has, in which order, and which number belongs to each. A route
 * names its number through a key of `SidebarCounts`, so the tiles can be drawn in one loop.
 */
import type { MessageKey } from '@qelvo/i18n';
import type { AppRouteType } from '../contracts';
import type { IconName } from '../icons/shapes';

export interface SidebarCounts {
  readonly history: number;
  readonly favorites: number;
  readonly live: number;
  readonly movies: number;
  readonly series: number;
}

/**
 * No field of `SidebarCounts` is optional, so a count added there needs its zero here too.
 */
export const emptySidebarCounts: SidebarCounts = { history: 0, favorites: 0, live: 0, movies: 0, series: 0 };

export interface PrimaryRoute {
  /**
   * Must be both a route and an icon name, because the same string is used to navigate and to draw
   * the tile's icon.
   */
  readonly id: AppRouteType & IconName;
  readonly labelKey: MessageKey;
  /** When this is absent, the tile counts the downloads. */
  readonly countKey?: keyof SidebarCounts;
}

/**
 * The array order is the order of the tiles on the screen.
 */
export const desktopPrimaryRoutes: readonly PrimaryRoute[] = [
  { id: 'history', labelKey: 'tv.shell.sidebar.category.history', countKey: 'history' },
  { id: 'favorites', labelKey: 'tv.shell.sidebar.category.favorites', countKey: 'favorites' },
  { id: 'live', labelKey: 'tv.shell.sidebar.category.liveTV', countKey: 'live' },
  { id: 'movies', labelKey: 'tv.shell.sidebar.category.movies', countKey: 'movies' },
  { id: 'series', labelKey: 'tv.shell.sidebar.category.series', countKey: 'series' },
  { id: 'downloads', labelKey: 'sidebar.category.downloads' },
];
