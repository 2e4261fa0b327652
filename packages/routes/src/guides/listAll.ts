import type { XtreamGuideBrowser } from '@qelvo/catalog';
import { warn } from '@qelvo/common';
import type { Asset, GuideEntry } from '@qelvo/library';
import { waitAtMost } from './waitAtMost';

const fullEpgChannelFetchTimeoutMs = 7000;

/** Returns an empty list when the guide can't be loaded or doesn't arrive in time. */
export async function listAllGuidesWithTimeout(
  { guides }: { readonly guides: Pick<XtreamGuideBrowser, 'listAll'> },
  channel: Asset,
): Promise<readonly GuideEntry[]> {
  try {
    return (await waitAtMost(fullEpgChannelFetchTimeoutMs, guides.listAll(channel))) ?? [];
  } catch (error) {
    warn('[epg] guide not loaded', error, { channelId: channel.id });
    return [];
  }
}
