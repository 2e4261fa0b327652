import type { Asset, ContentType, Provider, Series } from '@qelvo/library';
import {
  type CatalogBrowser,
  type FetchImplementation,
  type PlaylistReference,
  XtreamBrowseError,
} from '../contracts';
import { createAnswerCache } from '../foundations/answerCache';
import {
  buildCategoryEnding,
  buildProviderWidePlaylistId,
  buildRemotePlaylistId,
} from '../foundations/identifiers';
import { buildPlayerApiUrl } from '../foundations/panel';
import { createRequests, resolveNetworkErrorMessage } from '../foundations/request';
import { runInSlices } from '../foundations/slices';
import { asList, asRecord, resolveLossyInt, resolvePositiveInt } from '../foundations/values';
import { createXtreamAddresses, resolvePreferredLiveFormat } from './addresses';
import { readListAnswer, readSeriesAnswer } from './answers';
import { buildXtreamEpisodes } from './episodes';
import { normalizeNamePrefixes } from './namePrefixes';
import {
  buildXtreamAsset,
  buildXtreamPlaylist,
  buildXtreamSeries,
  type XtreamRecordContext,
} from './records';

export interface XtreamBrowserOptions {
  readonly fetchImpl?: FetchImplementation | undefined;
  readonly timeoutMs?: number;
  /** Unless this is false, lists from the server stay in memory until `clearCache` is called. */
  readonly enableSessionCache?: boolean;
}

const categoryActions = {
  live: 'get_live_categories',
  movie: 'get_vod_categories',
  serie: 'get_series_categories',
} as const;

const itemActions = { live: 'get_live_streams', movie: 'get_vod_streams', serie: 'get_series' } as const;

const { parseHttpUrl, requestJson } = createRequests({
  ErrorType: XtreamBrowseError,
  describeNetworkFailure: resolveNetworkErrorMessage,
  unreadableMessage: 'Unreadable server response.',
});

/** Requests the catalogue of an Xtream provider and turns it into the library's records. */
export const createXtreamRemoteCatalogBrowser = (options: XtreamBrowserOptions = {}): CatalogBrowser => {
  const { fetchImpl, enableSessionCache = true } = options;
  const timeoutMs = resolvePositiveInt(options.timeoutMs, 30_000);
  const lists = createAnswerCache<readonly unknown[]>();

  const buildUrl = ({ xtreamUrl, login: username, password }: Provider, query: Record<string, string>) =>
    buildPlayerApiUrl(parseHttpUrl(xtreamUrl), { username, password, ...query });

  const requestList = async (provider: Provider, action: string, extra?: Record<string, string>) => {
    const url = buildUrl(provider, { action, ...extra });
    const send = () => requestJson({ url, timeoutMs, fetchImpl }).then(readListAnswer);
    return enableSessionCache ? lists.get(`${provider.id}::${url}`, send) : send();
  };

  const requestCategories = async (provider: Provider, type: ContentType) =>
    (await requestList(provider, categoryActions[type])).map(asRecord);

  const requestItems = (provider: Provider, type: ContentType, categoryId = 0) => {
    const extra = categoryId > 0 ? { category_id: String(categoryId) } : undefined;
    return requestList(provider, itemActions[type], extra);
  };

  /** Requests the items of one category, or all items when the playlist's `xtreamId` names no category. */
  const requestPlaylist = async (provider: Provider, playlist: PlaylistReference) => {
    const { type, xtreamId } = playlist;
    const items = await requestItems(provider, type, xtreamId);
    const categories = xtreamId <= 0 ? await requestCategories(provider, type) : [];
    const defaultPlaylistId = playlist.id || buildRemotePlaylistId(provider.id, type, xtreamId);
    return { items, context: createRecordContext(provider, type, categories, defaultPlaylistId, xtreamId) };
  };

  const requestProvider = async (provider: Provider, type: ContentType) => {
    const categories = await requestCategories(provider, type);
    const items = await requestItems(provider, type);
    const defaultPlaylistId = buildProviderWidePlaylistId(provider.id, type);
    return { items, context: createRecordContext(provider, type, categories, defaultPlaylistId) };
  };

  return {
    async listPlaylists(provider, type) {
      assertXtreamProvider(provider);
      const categories = await requestCategories(provider, type);
      return categories.map((category, index) => buildXtreamPlaylist(category, index, provider.id, type));
    },

    async listAssetsByPlaylist(provider, playlist) {
      assertXtreamProvider(provider);
      const { type } = playlist;
      if (type === 'serie') {
        throw new XtreamBrowseError('invalid_request', 'Asset browsing expects a live or movie playlist.');
      }
      const { items, context } = await requestPlaylist(provider, playlist);
      return runInSlices(buildAssets(items, type, context, 'list'));
    },

    async listAssetsByProvider(provider, type) {
      assertXtreamProvider(provider);
      const { items, context } = await requestProvider(provider, type);
      return runInSlices(buildAssets(items, type, context, 'playlist'));
    },

    async listSeriesByPlaylist(provider, playlist) {
      assertXtreamProvider(provider);
      if (playlist.type !== 'serie') {
        throw new XtreamBrowseError('invalid_request', 'Series browsing expects a series playlist.');
      }
      const { items, context } = await requestPlaylist(provider, playlist);
      return runInSlices(buildSeries(items, context, 'list'));
    },

    async listSeriesByProvider(provider) {
      assertXtreamProvider(provider);
      const { items, context } = await requestProvider(provider, 'serie');
      return runInSlices(buildSeries(items, context, 'playlist'));
    },

    async listEpisodesBySeries(provider, series) {
      assertXtreamProvider(provider);
      const url = buildUrl(provider, { action: 'get_series_info', series_id: String(series.xtreamId) });
      // Not cached: the library stores the episodes, and a new request is made only to find newer ones.
      const answer = readSeriesAnswer(await requestJson({ url, timeoutMs, fetchImpl }));
      return buildXtreamEpisodes(answer, provider, series);
    },

    clearCache({ providerId } = {}) {
      lists.clear((key) => !providerId || key.startsWith(`${providerId}::`));
    },
  };
};

const assertXtreamProvider = (provider: Provider) => {
  if (!provider.isXtream) {
    throw new XtreamBrowseError(
      'unsupported_provider',
      'Remote browsing is only available for Xtream providers.',
    );
  }
};

/** `requestedCategoryId` is 0 for a list of all items, which needs `categories` to place them. */
const createRecordContext = (
  provider: Provider,
  type: ContentType,
  categories: readonly { readonly category_id?: unknown }[],
  defaultPlaylistId: string,
  requestedCategoryId = 0,
): XtreamRecordContext => {
  const playlistIds = new Map<number, string>();
  for (const category of categories) {
    const categoryId = resolveLossyInt(category.category_id);
    if (categoryId > 0) playlistIds.set(categoryId, buildRemotePlaylistId(provider.id, type, categoryId));
  }
  return {
    provider,
    addresses: createXtreamAddresses(provider),
    liveFormat: resolvePreferredLiveFormat(provider),
    resolvePlaces(item) {
      const shared = asList(item.category_ids);
      const buildPlace = (categoryId: number) => ({
        playlistId: playlistIds.get(categoryId) ?? defaultPlaylistId,
        idEnding: shared.length > 1 ? buildCategoryEnding(categoryId) : '',
      });
      if (requestedCategoryId > 0) return [buildPlace(requestedCategoryId)];
      const ids = shared.length > 1 ? shared : [item.category_id];
      const listed = [...new Set(ids.map(resolveLossyInt))].filter((id) => playlistIds.has(id));
      return listed.length > 0 ? listed.map(buildPlace) : [{ playlistId: defaultPlaylistId, idEnding: '' }];
    },
  };
};

function* buildAssets(
  items: readonly unknown[],
  type: 'live' | 'movie',
  context: XtreamRecordContext,
  prefixScope: 'list' | 'playlist',
): Generator<void, Asset[]> {
  const assets: Asset[] = [];
  for (const item of items) {
    const stream = asRecord(item);
    for (const place of context.resolvePlaces(stream)) {
      const asset = buildXtreamAsset(stream, type, context, place);
      if (asset) assets.push(asset);
    }
    yield;
  }
  return type === 'movie' ? yield* normalizeNamePrefixes(assets, prefixScope) : assets;
}

function* buildSeries(
  items: readonly unknown[],
  context: XtreamRecordContext,
  prefixScope: 'list' | 'playlist',
): Generator<void, Series[]> {
  const series: Series[] = [];
  for (const item of items) {
    const entry = asRecord(item);
    for (const place of context.resolvePlaces(entry)) series.push(buildXtreamSeries(entry, context, place));
    yield;
  }
  return yield* normalizeNamePrefixes(series, prefixScope);
}
