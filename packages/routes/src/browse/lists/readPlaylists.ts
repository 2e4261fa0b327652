import type { ContentType, Playlist, Provider } from '@qelvo/library';
import type { BrowseServices, PlaylistScope } from '../contracts';
import { resolveDirectDetailLibraryItem } from './directItem';

export const playlistPageSize = 25;
const defaultFavoritePlaylistIdPrefix = 'favorites:default:';

export interface PlaylistsRequest {
  readonly isFavoritesHub: boolean;
  readonly routeType: ContentType;
  readonly playlistId: string | null;
  readonly directItemId: string | null;
  readonly query: string;
}

/** Says which playlists are listed: those of a provider, or the favourites. */
export interface PlaylistSource {
  readonly provider: Provider | null;
  readonly scope: PlaylistScope | null;
  /** The playlist that the route names. */
  readonly named: Playlist | null;
  /** True if these are the active provider's playlists, which are listed when the route names no playlist. */
  readonly isPlain: boolean;
}

export const noSource: PlaylistSource = { provider: null, scope: null, named: null, isPlain: false };

/**
 * Adds `page` to the end of the list. Doesn't sort the result, because the person may have moved a playlist
 * while the page was read.
 */
export function mergePlaylistPages(current: readonly Playlist[], page: readonly Playlist[]) {
  if (page.length === 0) return current;
  const ids = new Set(page.map(({ id }) => id));
  return [...current.filter(({ id }) => !ids.has(id)), ...page];
}

export function readPlaylistPageForScope(
  { library: { playlists } }: BrowseServices,
  scope: PlaylistScope,
  page: { readonly offset: number; readonly limit: number; readonly query: string },
) {
  return scope.kind === 'favorites'
    ? playlists.listFavorites(scope.type, page)
    : playlists.listByProviderAndType(scope.providerId, [scope.type], page);
}

export const countPlaylistsForScope = ({ library }: BrowseServices, scope: PlaylistScope, query: string) =>
  scope.kind === 'favorites'
    ? library.playlists.countFavorites(scope.type, { query })
    : library.playlists.countByProviderAndType(scope.providerId, scope.type, { query });

async function readNamedPlaylist(services: BrowseServices, id: string) {
  const stored = await services.library.playlists.getById(id);
  if (stored || !id.startsWith(defaultFavoritePlaylistIdPrefix)) return stored;
  await services.writes.ensureDefaultFavoritePlaylists();
  return services.library.playlists.getById(id);
}

/** Uses the provider of the route's playlist, else the provider of the route's item, else the active one. */
export async function resolvePlaylistSource(
  services: BrowseServices,
  request: PlaylistsRequest,
): Promise<PlaylistSource> {
  const { routeType: type, playlistId, directItemId } = request;
  if (request.isFavoritesHub) {
    await services.writes.ensureDefaultFavoritePlaylists();
    return { ...noSource, scope: { kind: 'favorites' } };
  }
  const { providers } = services.library;
  const active = await providers.getActive();
  if (!active) return noSource;

  const named = playlistId ? await readNamedPlaylist(services, playlistId) : null;
  const item =
    directItemId && !named?.providerId
      ? await resolveDirectDetailLibraryItem(services, { routeType: type, itemId: directItemId, playlistId })
      : null;
  const providerId = named?.providerId || item?.providerId;
  const provider =
    (providerId && providerId !== active.id && (await providers.getById(providerId))) || active;

  if (named?.isFavorite && named.type === type) {
    return { provider, scope: { kind: 'favorites', type }, named, isPlain: false };
  }
  const isPlain = provider === active && (!named || (named.providerId === active.id && named.type === type));
  return { provider, scope: { kind: 'provider', type, providerId: provider.id }, named, isPlain };
}
