import type { ContentType, StorageAdapter } from '@qelvo/library';

/*
 * A marker is a key in the app's storage. It says that the library holds a part of a provider's catalogue
 * completely, for example all items of one category.
 */

const buildProviderPrefix = (namespace: string, providerId: string) => `${namespace}:provider:${providerId}:`;

export const buildPlaylistItemsKey = (namespace: string, providerId: string, playlistId: string) =>
  `${buildProviderPrefix(namespace, providerId)}playlist:${playlistId}:items`;

export const buildProviderTypeItemsKey = (namespace: string, providerId: string, type: ContentType) =>
  `${buildProviderPrefix(namespace, providerId)}type:${type}:items`;

export const buildSeriesEpisodesKey = (namespace: string, providerId: string, seriesId: string) =>
  `${buildProviderPrefix(namespace, providerId)}series:${seriesId}:episodes`;

export const createMarkers = (adapter: StorageAdapter, namespace: string) => ({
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
