import type { ContentType, StorageAdapter } from '@qelvo/library';

/** Returns the prefix of all marker keys of one provider. */
const buildProviderPrefix = (namespace: string, providerId: string) => `${namespace}:provider:${providerId}:`;

/**
 * Returns the key of the marker that says: the provider's categories are in the library, even if there are
 * none.
 */
export const buildProviderPlaylistsKey = (namespace: string, providerId: string) =>
  `${buildProviderPrefix(namespace, providerId)}playlists`;

/** Returns the key of the marker that says: all items of the category are in the library. */
export const buildPlaylistItemsKey = (namespace: string, providerId: string, playlistId: string) =>
  `${buildProviderPrefix(namespace, providerId)}playlist:${playlistId}:items`;

/**
 * Returns the key of the marker that says: all items of the type are in the library, whatever their category.
 */
export const buildProviderTypeItemsKey = (namespace: string, providerId: string, type: ContentType) =>
  `${buildProviderPrefix(namespace, providerId)}type:${type}:items`;

/**
 * Returns the key of the marker that says: the series' episodes are in the library, even if there are none.
 */
export const buildSeriesEpisodesKey = (namespace: string, providerId: string, seriesId: string) =>
  `${buildProviderPrefix(namespace, providerId)}series:${seriesId}:episodes`;

/**
 * Stores markers, which say what parts of a catalogue the library holds completely. A marker's value doesn't
 * matter.
 */
export const createMarkers = (adapter: StorageAdapter, namespace: string) => ({
  providerPlaylists: (providerId: string) => buildProviderPlaylistsKey(namespace, providerId),
  playlistItems: (providerId: string, playlistId: string) =>
    buildPlaylistItemsKey(namespace, providerId, playlistId),
  typeItems: (providerId: string, type: ContentType) =>
    buildProviderTypeItemsKey(namespace, providerId, type),
  seriesEpisodes: (providerId: string, seriesId: string) =>
    buildSeriesEpisodesKey(namespace, providerId, seriesId),

  isSet: async (key: string) => Boolean(await adapter.getItem(key)),
  set: (key: string) => adapter.setItem(key, new Date().toISOString()),
  remove: (key: string) => adapter.removeItem(key),

  /** Returns the ids of the provider's series whose episodes are in the library. */
  async listSeriesWithEpisodes(providerId: string): Promise<string[]> {
    const prefix = `${buildProviderPrefix(namespace, providerId)}series:`;
    return (await adapter.listKeys(prefix)).map((key) => key.slice(prefix.length, key.lastIndexOf(':')));
  },

  async removeProvider(providerId: string): Promise<void> {
    for (const key of await adapter.listKeys(buildProviderPrefix(namespace, providerId))) {
      await adapter.removeItem(key);
    }
  },
});

export type Markers = ReturnType<typeof createMarkers>;
