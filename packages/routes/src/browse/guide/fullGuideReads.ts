import type { Asset } from '@qelvo/library';
import { waitAtMost } from '../../guides/waitAtMost';
import type { BrowseServices } from '../contracts';
import { isAsset } from './channels';

const fullEpgFallbackMaterializationTimeoutMs = 1200;
const fallbackLimit = 2500;

/** Reads the channels of a playlist whose items the screen hasn't loaded. */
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
    // `catalog` also knows the channels that it is still writing to the library.
    const items = await catalog.getPlaylistItemsBatch(playlist, 0, fallbackLimit);
    if (items.length > 0) return items.filter(isAsset);
  }
  return library.assets.listByPlaylist(playlistId, { limit: fallbackLimit });
}
