import type { MessageKey } from '@qelvo/i18n';
import { createTranslator, type Translator } from '@qelvo/i18n';
import type { ContentType, Playlist } from '../records';

const buildFavoritePlaylistId = (type: ContentType, idSuffix: string): string =>
  `favorites:default:${type}:${idSuffix}`;

/** The favourite playlists that every library has, one for each content type. */
export const defaultFavoritePlaylists = [
  {
    id: buildFavoritePlaylistId('live', 'live-favorites'),
    type: 'live',
    nameKey: 'tv.saved.playlist.default.liveFavorites',
    iconUrl: 'live',
  },
  {
    id: buildFavoritePlaylistId('movie', 'movie-favorites'),
    type: 'movie',
    nameKey: 'tv.saved.playlist.default.movieFavorites',
    iconUrl: 'movies',
  },
  {
    id: buildFavoritePlaylistId('serie', 'series-favorites'),
    type: 'serie',
    nameKey: 'tv.saved.playlist.default.seriesFavorites',
    iconUrl: 'series',
  },
] as const;

const newPlaylistNameKeys: Readonly<Record<ContentType, MessageKey>> = {
  live: 'tv.saved.playlist.new.live',
  movie: 'tv.saved.playlist.new.movie',
  serie: 'tv.saved.playlist.new.series',
};

export function defaultPlaylistName(type: ContentType, isFavorite: boolean, t: Translator): string {
  const favorite = defaultFavoritePlaylists.find((each) => each.type === type);
  return t(isFavorite && favorite ? favorite.nameKey : newPlaylistNameKeys[type]);
}

export const slugify = (name: string): string =>
  name
    .toLowerCase()
    .replace(/[^a-z0-9]+/g, '-')
    .replace(/^-|-$/g, '') || 'playlist';

/** Builds a playlist of the user's own, but doesn't store it. */
export function createEmptyUserPlaylist(input: {
  readonly routeType: ContentType;
  readonly name: string;
  readonly iconUrl: string;
  readonly isSystemIcon: boolean;
  readonly isFavorite: boolean;
  readonly t?: Translator;
}): Playlist {
  const createdAt = Date.now();
  const name =
    input.name.trim() ||
    defaultPlaylistName(input.routeType, input.isFavorite, input.t ?? createTranslator('en'));
  return {
    id: `playlist:user:${createdAt}:${slugify(name)}`,
    xtreamId: createdAt,
    name,
    description: '',
    iconUrl: input.iconUrl,
    isSystemIcon: input.isSystemIcon,
    isProtected: false,
    isFavorite: Boolean(input.isFavorite),
    type: input.routeType,
    sort: createdAt,
    providerId: null,
  };
}
