import { appXtreamGuideBrowser as guides, isGuideUrlUsable } from '@qelvo/catalog';
import { warn } from '@qelvo/common';
import { appLibraryDatabase, appLibraryWrites, type GuideEntry } from '@qelvo/library';
import { listAllGuidesWithTimeout } from '../../guides/listAll';
import { waitAtMost } from '../../guides/waitAtMost';
import type { GuideAnswer } from './timeline';

const playbackEpgAssetLookupTimeoutMs = 900;
/** After this time the panel stops waiting and shows the programmes that it has. */
const playbackEpgInitialGuardTimeoutMs = 2500;

/** A channel can be played before it is stored in the library. This function then waits until it is. */
async function readChannel(channelId: string, playlistId: string | null) {
  const stored = await appLibraryDatabase.assets.getById(channelId);
  if (stored || !playlistId) return stored;
  await appLibraryWrites.waitForFirstWrite(playlistId);
  return appLibraryDatabase.assets.getById(channelId);
}

/** Returns the programme on air and the next one, or an empty list when the channel has no guide. */
export async function loadLiveGuide(
  channelId: string,
  playlistId: string | null,
): Promise<readonly GuideEntry[]> {
  const channel = await readChannel(channelId, playlistId);
  return channel && isGuideUrlUsable(channel.xmltvChannelId) ? guides.listCurrentAndNext(channel) : [];
}

async function askForGuide(channelId: string): Promise<GuideAnswer> {
  const nothing = { fullGuides: [], fallbackLiveGuides: [] };
  try {
    const channel = await waitAtMost(
      playbackEpgAssetLookupTimeoutMs,
      appLibraryDatabase.assets.getById(channelId),
    );
    if (!channel || !isGuideUrlUsable(channel.xmltvChannelId)) return nothing;
    const fullGuides = await listAllGuidesWithTimeout({ guides }, channel);
    return {
      fullGuides,
      fallbackLiveGuides: fullGuides.length > 0 ? [] : await guides.listCurrentAndNext(channel),
    };
  } catch (error) {
    warn('[playback] guide not loaded', error);
    return nothing;
  }
}

/**
 * Resolves to the channel's guide, or to null when the provider is too slow. After a failure the guide is
 * empty.
 */
export const loadFullGuide = (channelId: string) =>
  waitAtMost(playbackEpgInitialGuardTimeoutMs, askForGuide(channelId));
