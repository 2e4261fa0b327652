/*
 * Keeps the answers about what is on now and next, so that a channel is asked about again only
 * when its answer has run out. A request first looks for a fresh answer, then joins a request that
 * is already running, and only then asks the provider through `askInTurn`. Both maps use the same
 * key, which contains the reload token, so a reload never gets an answer from before it.
 */
import { type GuideChannel, isGuideEntryAiring, type XtreamGuideBrowser } from '@qelvo/catalog';
import type { GuideEntry } from '@qelvo/library';
import type { AskInTurn } from '../../guides/turns';
import { buildKey } from '../latestRun';

type Entries = readonly GuideEntry[];

const liveGuideCacheMaxEntries = 300;
const desktopGuideFallbackCacheTtlMs = 30_000;
const shortestLifetimeMs = 5000;

/** An answer is valid until the programme on air ends. */
function resolveLiveGuideCacheExpiry(entries: Entries, now: number) {
  const onAir = entries.find((entry) => isGuideEntryAiring(entry, now));
  if (!onAir) return now + desktopGuideFallbackCacheTtlMs;
  // The lower limit keeps a programme that ends in a second from causing a new request almost at
  // once.
  return Math.max(now + shortestLifetimeMs, Date.parse(onAir.stopAt));
}

/**
 * Remembers each channel's current and next programme. Callers that ask for the same channel at the same time
 * share one request.
 */
export function createGuideCache(
  guides: Pick<XtreamGuideBrowser, 'listCurrentAndNext'>,
  askInTurn: AskInTurn,
) {
  /** The answer that was loaded longest ago comes first. */
  const answers = new Map<string, { readonly entries: Entries; readonly expiresAt: number }>();
  const requests = new Map<string, Promise<Entries>>();

  const keyOf = (channel: GuideChannel, reloadToken: number) =>
    buildKey(channel.id, channel.xmltvChannelId, reloadToken);

  function readFresh(channel: GuideChannel, reloadToken: number): Entries | null {
    const answer = answers.get(keyOf(channel, reloadToken));
    return answer && answer.expiresAt > Date.now() ? answer.entries : null;
  }

  async function load(channel: GuideChannel, key: string) {
    const entries = await askInTurn(() => guides.listCurrentAndNext(channel));
    // A `Map` keeps a key's old place when its value is replaced. Deleting it first moves the
    // renewed answer to the end, so that it isn't dropped as the oldest.
    answers.delete(key);
    answers.set(key, { entries, expiresAt: resolveLiveGuideCacheExpiry(entries, Date.now()) });
    const [oldest = key] = answers.keys();
    if (answers.size > liveGuideCacheMaxEntries) answers.delete(oldest);
    return entries;
  }

  async function requestCurrentAndNextGuide(channel: GuideChannel, reloadToken: number): Promise<Entries> {
    const fresh = readFresh(channel, reloadToken);
    if (fresh) return fresh;
    const key = keyOf(channel, reloadToken);
    // A failed request is removed as well, so the next caller asks again instead of getting the
    // same error.
    const request = requests.get(key) ?? load(channel, key).finally(() => requests.delete(key));
    requests.set(key, request);
    return request;
  }

  return { readFresh, requestCurrentAndNextGuide };
}
