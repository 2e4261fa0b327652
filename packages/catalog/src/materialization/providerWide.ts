import type { ContentType, Playlist, Provider } from '@qelvo/library';
import { buildProviderWidePlaylistId } from '../foundations/identifiers';
import { buildXtreamPlaylist } from '../xtream/records';

/** True for the playlist that holds the items whose category the provider doesn't list. */
export const isProviderWide = (providerId: string, { id, type }: Pick<Playlist, 'id' | 'type'>): boolean =>
  id === buildProviderWidePlaylistId(providerId, type);

/**
 * Builds the playlist for items whose category the provider doesn't list. It comes after the categories of
 * its type, and has the provider's name.
 */
export const buildProviderWidePlaylist = (
  provider: Provider,
  type: ContentType,
  categories: readonly Playlist[],
  count: number | undefined,
): Playlist => {
  const position = categories.filter((category) => category.type === type).length;
  return {
    ...buildXtreamPlaylist({ category_name: provider.name, count }, position, provider.id, type),
    id: buildProviderWidePlaylistId(provider.id, type),
  };
};
