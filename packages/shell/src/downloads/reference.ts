import type { DownloadTask } from '@qelvo/bridge';
import type { SavedReference } from '@qelvo/library';
import { desktopDownloadStreamPrefix } from '@qelvo/playback';

/** Returns a reference to play the downloaded file. Its URL contains the task's id, not the file's path. */
export function buildDesktopDownloadReference(task: DownloadTask): SavedReference {
  const isEpisode = task.mediaKind === 'episode';
  return {
    id: `desktop-download:${task.id}`,
    providerId: task.providerId,
    routeType: isEpisode ? 'serie' : 'movie',
    kind: isEpisode ? 'episode' : 'asset',
    remoteId: 0,
    title: task.title,
    subtitle: task.subtitle,
    imageUrl: task.imageUrl,
    playlistId: null,
    seriesId: null,
    playbackUrl: `${desktopDownloadStreamPrefix}${task.id}`,
    playbackPosition: task.playbackPosition || null,
    playbackDuration: task.playbackDuration,
    updatedAt: task.updatedAt,
  };
}

/**
 * Returns a reference with the id of the film or episode that was downloaded. The parental lock is checked
 * with this id, because the download itself has no lock.
 */
export const buildDownloadSourceReference = (task: DownloadTask): SavedReference => ({
  ...buildDesktopDownloadReference(task),
  id: task.referenceId,
});
