import type { DownloadTask } from '@qelvo/bridge';
import type { SavedReference } from '@qelvo/library';
import { desktopDownloadStreamPrefix } from '@qelvo/playback';

/** The reference that plays a finished download. Its URL names the task, not the file. */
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

/** The film or episode that was downloaded. Locks are found by this reference, not by the file. */
export const buildDownloadSourceReference = (task: DownloadTask): SavedReference => ({
  ...buildDesktopDownloadReference(task),
  id: task.referenceId,
});
