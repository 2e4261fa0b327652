import { isHttpUrl, parseHttpUrl } from '@qelvo/common';
import type { Asset, GuideEntry } from '@qelvo/library';
import { type FetchImplementation, GuideBrowseError } from '../contracts';
import { createAnswerCache } from '../foundations/answerCache';
import { createRequests, resolveNetworkErrorMessage } from '../foundations/request';
import { asRecord, resolvePositiveInt } from '../foundations/values';
import { parseGuideEntries } from './entries';
import { resolveCurrentAndNextGuideEntries } from './selection';

export interface GuideBrowserOptions {
  readonly fetchImpl?: FetchImplementation | undefined;
  readonly timeoutMs?: number;
  /** Keeps guides in memory for some hours, unless this is false. */
  readonly enableSessionCache?: boolean;
  readonly now?: () => Date | number;
}

export type GuideChannel = Pick<Asset, 'id' | 'xmltvChannelId'>;

export interface XtreamGuideBrowser {
  /** Resolves to the programme on air and the one after it. Each is left out if the guide doesn't have it. */
  listCurrentAndNext(asset: GuideChannel): Promise<readonly GuideEntry[]>;
  listAll(asset: GuideChannel): Promise<readonly GuideEntry[]>;
  clearCache(scope?: { readonly assetId?: string; readonly url?: string }): void;
}

/** Guides are loaded again after this time, because providers publish only a few days at once. */
const guideLifetimeMs = 6 * 60 * 60_000;

const guideActions = { short: 'get_short_epg', full: 'get_simple_data_table' } as const;
type GuideMode = keyof typeof guideActions;

const { requestJson } = createRequests({
  ErrorType: GuideBrowseError,
  describeNetworkFailure: (failure) => resolveNetworkErrorMessage(failure, 'Network request failed.'),
  unreadableMessage: 'Unreadable guide response.',
});

/** Loads the programme guides of channels whose `xmltvChannelId` is a URL. */
export const createXtreamGuideBrowser = (options: GuideBrowserOptions = {}): XtreamGuideBrowser => {
  const { fetchImpl, enableSessionCache = true, now = Date.now } = options;
  const timeoutMs = resolvePositiveInt(options.timeoutMs, 12_000);
  const answers = createAnswerCache<readonly GuideEntry[]>(guideLifetimeMs);

  const requestGuide = async (channelId: string, url: string) => {
    const answer = await requestJson({ url, timeoutMs, fetchImpl });
    const entries = parseGuideEntries(answer, channelId, url);
    // An error such as "Too many requests" must not be read as an empty guide, which would be kept for hours.
    if (entries.length === 0 && asRecord(answer).error) {
      throw new GuideBrowseError('bad_response', 'The server did not answer with a guide.');
    }
    return entries;
  };

  const fetchGuide = async (asset: GuideChannel, mode: GuideMode) => {
    const url = buildGuideUrl(asset.xmltvChannelId ?? '', mode);
    if (!enableSessionCache) return requestGuide(asset.id, url);
    return answers.get(`${asset.id}::${mode}::${url}`, () => requestGuide(asset.id, url));
  };

  return {
    async listCurrentAndNext(asset) {
      if (!isGuideUrlUsable(asset.xmltvChannelId)) return [];
      const present = now();
      let selection = resolveCurrentAndNextGuideEntries(await fetchGuide(asset, 'short'), present);
      if (!selection.current || !selection.next) {
        selection = resolveCurrentAndNextGuideEntries(await fetchGuide(asset, 'full'), present);
      }
      return [selection.current, selection.next].filter((guide) => guide !== null);
    },

    async listAll(asset) {
      return isGuideUrlUsable(asset.xmltvChannelId) ? fetchGuide(asset, 'full') : [];
    },

    clearCache({ assetId, url } = {}) {
      answers.clear(
        (key) =>
          (!assetId && !url) || (!!assetId && key.includes(`${assetId}::`)) || (!!url && key.includes(url)),
      );
    },
  };
};

/**
 * True if `address`, a channel's `xmltvChannelId`, is a URL from which a guide can be loaded. M3U lists
 * usually have only a name there.
 */
export const isGuideUrlUsable = (address: string | null): boolean => isHttpUrl(address);

const buildGuideUrl = (address: string, mode: GuideMode): string => {
  const url = parseHttpUrl(address);
  if (!url) throw new GuideBrowseError('invalid_url', 'Invalid guide URL.');
  url.searchParams.set('action', guideActions[mode]);
  return url.href;
};
