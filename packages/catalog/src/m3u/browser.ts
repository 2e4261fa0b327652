import { type Provider, type StorageAdapter, sortEpisodes } from '@qelvo/library';
import { type CatalogBrowser, type FetchImplementation, M3uBrowseError } from '../contracts';
import { createPlaylistSearch } from '../foundations/playlistMark';
import { createRequests } from '../foundations/request';
import { runInSlices } from '../foundations/slices';
import { resolvePositiveInt } from '../foundations/values';
import { createM3uParser } from './parser';
import { createSnapshotBuilder, type M3uSnapshot } from './snapshot';
import { createSnapshotStore } from './snapshotStore';

export interface M3uBrowserOptions {
  readonly fetchImpl?: FetchImplementation | undefined;
  readonly timeoutMs?: number;
  /** Keeps downloaded M3U lists in memory, unless this is false. */
  readonly enableSessionCache?: boolean;
  /** For how many milliseconds a downloaded M3U list is used before it is downloaded again. */
  readonly cacheTtlMs?: number;
  /**
   * Stores downloaded M3U lists, so that they are still there after a restart. Without an adapter they are
   * only kept in memory.
   */
  readonly adapter?: StorageAdapter;
  readonly namespace?: string;
  readonly maxPersistedBytes?: number;
  /** An M3U list with more characters than this is refused. */
  readonly maxPlaylistLength?: number;
}

/** This many characters are enough for about 600,000 entries. A longer list would fill the memory. */
const defaultMaxPlaylistLength = 128 * 1024 ** 2;

const { parseHttpUrl, request } = createRequests({
  ErrorType: M3uBrowseError,
  describeNetworkFailure: () => 'Could not fetch the M3U playlist.',
  unreadableMessage: 'Unreadable M3U playlist response.',
});

/** Lists the channels, films and series of M3U providers. All calls share one download of the list. */
export const createM3uCachedCatalogBrowser = (options: M3uBrowserOptions = {}): CatalogBrowser => {
  const { fetchImpl, enableSessionCache = true, adapter, namespace } = options;
  const timeoutMs = resolvePositiveInt(options.timeoutMs, 15_000);
  const lifetimeMs = resolvePositiveInt(options.cacheTtlMs, 15 * 60_000);
  const maxLength = resolvePositiveInt(options.maxPersistedBytes, 1_800_000);
  const maxPlaylistLength = resolvePositiveInt(options.maxPlaylistLength, defaultMaxPlaylistLength);
  const store = createSnapshotStore({ adapter, namespace, maxLength });
  const snapshots = new Map<string, M3uSnapshot>();
  const loads = new Map<string, Promise<M3uSnapshot>>();

  const downloadSnapshot = async (provider: Provider) => {
    const response = await request({ url: parseHttpUrl(provider.url).href, timeoutMs, fetchImpl });
    const parser = createM3uParser();
    const builder = createSnapshotBuilder(provider);
    const search = createPlaylistSearch();
    let length = 0;
    for await (const piece of response.readText()) {
      length += piece.length;
      if (length > maxPlaylistLength) throw new M3uBrowseError('too_large', 'The M3U playlist is too large.');
      if (!search.read(piece)) break;
      parser.read(piece).forEach(builder.add);
    }
    parser.end().forEach(builder.add);
    if (!search.isFound()) {
      throw new M3uBrowseError('unreadable_data', 'The response does not look like an M3U playlist.');
    }
    return runInSlices(builder.finish(lifetimeMs));
  };

  /** Keeps an M3U list in memory only until it expires, because a long one takes a hundred megabytes. */
  const keepInMemory = (snapshot: M3uSnapshot) => {
    if (!enableSessionCache) return;
    snapshots.set(snapshot.providerId, snapshot);
    setTimeout(() => {
      for (const [providerId, known] of snapshots) if (isExpired(known)) snapshots.delete(providerId);
    }, lifetimeMs);
  };

  const loadSnapshot = async (provider: Provider) => {
    const stored = await store.read(provider.id);
    if (stored && isUsable(stored, provider)) {
      keepInMemory(stored);
      return stored;
    }
    const snapshot = await downloadSnapshot(provider);
    keepInMemory(snapshot);
    await store.write(snapshot);
    return snapshot;
  };

  const getSnapshot = async (provider: Provider): Promise<M3uSnapshot> => {
    if (provider.isXtream) {
      throw new M3uBrowseError('invalid_request', 'M3U browser expects a non-Xtream provider.');
    }
    const known = snapshots.get(provider.id);
    if (known && isUsable(known, provider)) return known;

    const running = loads.get(provider.id);
    if (running) return running;
    const load = loadSnapshot(provider).finally(() => {
      if (loads.get(provider.id) === load) loads.delete(provider.id);
    });
    loads.set(provider.id, load);
    return load;
  };

  return {
    async listPlaylists(provider, type) {
      const { playlists } = await getSnapshot(provider);
      return playlists.filter((playlist) => playlist.type === type);
    },

    async listAssetsByPlaylist(provider, { id, type }) {
      if (type === 'serie') {
        throw new M3uBrowseError('invalid_request', 'Asset browsing expects a live or movie playlist.');
      }
      const { assets } = await getSnapshot(provider);
      return assets.filter((asset) => asset.playlistId === id && asset.type === type);
    },

    async listAssetsByProvider(provider, type) {
      const { assets } = await getSnapshot(provider);
      return assets.filter((asset) => asset.type === type && asset.seriesId === null);
    },

    async listSeriesByPlaylist(provider, { id, type }) {
      if (type !== 'serie') {
        throw new M3uBrowseError('invalid_request', 'Series browsing expects a series playlist.');
      }
      const { series } = await getSnapshot(provider);
      return series.filter(({ playlistId }) => playlistId === id);
    },

    async listSeriesByProvider(provider) {
      return [...(await getSnapshot(provider)).series];
    },

    async listEpisodesBySeries(provider, { id }) {
      const { assets } = await getSnapshot(provider);
      // The series came from this M3U list, so the list can't really be empty: the server made a mistake.
      // If no episodes were returned, the stored ones would be deleted.
      if (assets.length === 0) throw new M3uBrowseError('empty_playlist', 'The playlist has no entries.');
      return id ? sortEpisodes(assets.filter(({ seriesId }) => seriesId === id)) : [];
    },

    /** A running download isn't stopped. The calls that wait for it still get its result. */
    async clearCache({ providerId } = {}) {
      if (providerId) {
        snapshots.delete(providerId);
        loads.delete(providerId);
      } else {
        snapshots.clear();
        loads.clear();
      }
      await store.clear(providerId);
    },
  };
};

const isExpired = ({ expiresAt }: M3uSnapshot): boolean => !(Date.parse(expiresAt) > Date.now());

/**
 * False when the snapshot has expired, or was made before the person changed the provider's URL.
 */
const isUsable = (snapshot: M3uSnapshot, provider: Provider): boolean =>
  snapshot.providerId === provider.id && snapshot.providerUrl === provider.url && !isExpired(snapshot);
