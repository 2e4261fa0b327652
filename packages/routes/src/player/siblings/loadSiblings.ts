import { appCatalogMaterializationService } from '@qelvo/catalog';
import {
  type Asset,
  appLibraryDatabase,
  appUserStateStore,
  isSeriesRecord,
  type SavedReference,
} from '@qelvo/library';

const historyLimit = 240;
/** How many channels are read at once. Reading more could delay the answer to a key press. */
const channelsPerPage = 1000;

/** The channels of a playlist, or the episodes of all seasons of a series. */
export interface LoadedSiblings {
  readonly assets: readonly Asset[];
  readonly isComplete: boolean;
  readonly history: readonly SavedReference[];
  readonly seriesImageUrl: string | null;
}

/** Yields a longer list each time, until it holds all channels of the playlist. */
export async function* loadChannels(playlistId: string): AsyncGenerator<LoadedSiblings> {
  const history = await appUserStateStore.listHistory(historyLimit);
  const playlist = await appLibraryDatabase.playlists.getById(playlistId);
  if (!playlist) return;
  let assets: readonly Asset[] = [];
  for (let offset = 0, isComplete = false; !isComplete; offset += channelsPerPage) {
    // The library may still lack channels that are being imported. The service returns those too.
    const page = await appCatalogMaterializationService.getPlaylistItemsBatch(
      playlist,
      offset,
      channelsPerPage,
    );
    assets = assets.concat(page.filter((item): item is Asset => !isSeriesRecord(item)));
    isComplete = page.length < channelsPerPage;
    yield { assets, isComplete, history, seriesImageUrl: null };
  }
}

export async function* loadEpisodes(seriesId: string): AsyncGenerator<LoadedSiblings> {
  const [history, assets, series] = await Promise.all([
    appUserStateStore.listHistory(historyLimit),
    appLibraryDatabase.assets.listEpisodesBySeries(seriesId),
    appLibraryDatabase.series.getById(seriesId),
  ]);
  yield { assets, isComplete: true, history, seriesImageUrl: series?.iconUrl || null };
}
