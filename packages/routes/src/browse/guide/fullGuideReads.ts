import { warn } from '@qelvo/common';
import type { Asset, GuideEntry } from '@qelvo/library';
import type { BrowseServices } from '../contracts';
import { isAsset } from './channels';

const fullEpgChannelFetchTimeoutMs = 7000;
const fullEpgFallbackMaterializationTimeoutMs = 1200;
const fallbackLimit = 2500;

/** Null when the time is up first. The work itself goes on. */
function waitAtMost<Answer>(timeoutMs: number, work: Promise<Answer>): Promise<Answer | null> {
  return new Promise((resolve, reject) => {
    const timer = setTimeout(() => resolve(null), timeoutMs);
    work.then(resolve, reject).finally(() => clearTimeout(timer));
  });
}

/** A guide that fails or stays silent counts as empty. */
export async function listAllGuidesWithTimeout(
  { guides }: BrowseServices,
  channel: Asset,
): Promise<readonly GuideEntry[]> {
  try {
    return (await waitAtMost(fullEpgChannelFetchTimeoutMs, guides.listAll(channel))) ?? [];
  } catch (error) {
    warn('[epg] guide not loaded', error, { channelId: channel.id });
    return [];
  }
}

/** The channels of a playlist whose list the screen hasn't loaded. */
export async function readFallbackChannels(
  { library, catalog }: BrowseServices,
  playlistId: string,
): Promise<readonly Asset[]> {
  const playlist = await library.playlists.getById(playlistId);
  if (playlist?.type === 'live') {
    const provider = playlist.providerId ? await library.providers.getById(playlist.providerId) : null;
    if (provider) {
      await waitAtMost(
        fullEpgFallbackMaterializationTimeoutMs,
        catalog.ensurePlaylistItems(provider, playlist),
      );
    }
    // The service also knows the channels that it is still writing to the library.
    const items = await catalog.getPlaylistItemsBatch(playlist, 0, fallbackLimit);
    if (items.length > 0) return items.filter(isAsset);
  }
  return library.assets.listByPlaylist(playlistId, { limit: fallbackLimit });
}
