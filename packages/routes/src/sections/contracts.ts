import type { ContentType } from '@qelvo/library';

/** The sections of History and Search, from the top down. */
export const playlistFirstLibrarySectionOrder = ['playlists', 'series', 'movies', 'liveChannels'] as const;
export type SectionKey = (typeof playlistFirstLibrarySectionOrder)[number];
export type Sections<Entry> = Readonly<Record<SectionKey, readonly Entry[]>>;

export const sectionDetails = {
  playlists: { type: 'playlist', titleKey: 'tv.shell.sidebar.tools.playlists' },
  series: { type: 'serie', titleKey: 'tv.shell.sidebar.category.series' },
  movies: { type: 'movie', titleKey: 'tv.shell.sidebar.category.movies' },
  liveChannels: { type: 'live', titleKey: 'tv.shell.sidebar.category.liveTV' },
} as const;

/**
 * The screens that show sections. The name is also the `source` of the routes that a screen opens, so that
 * Back returns to the screen.
 */
export type PageName = 'history' | 'search';

/** A card for a playlist, a series, a film or a channel. */
export interface Card {
  /** Identifies the card within its section, also when its position changes. */
  readonly id: string;
  readonly name: string;
  readonly type: ContentType;
  /** A picture's URL, or the name of a built-in icon when `isSystemIcon` is true. */
  readonly iconUrl: string;
  readonly isSystemIcon?: boolean;
  readonly isProtected?: boolean;
  open(): Promise<void>;
}

export const cardClass = 'app-search__card';
export const showMoreClass = 'app-search__show-more';
