import { unloadVideo } from '../element';
import type { Mount } from '../mount';
import { logSubtitleProbeStep } from './findings';
import { wait } from './wait';

export interface ContainerSubtitleMediaSuspension {
  /** Seconds. */
  readonly currentTime: number;
  /** Loads the video again. Only the first call has an effect. */
  restoreMediaAfterContainerProbe(): Promise<void>;
}

const metadataTimeoutMs = 4000;

async function waitForVideoMetadata({ video, signal }: Mount) {
  const answered = new AbortController();
  for (const name of ['loadedmetadata', 'error']) {
    video.addEventListener(name, () => answered.abort(), { signal: answered.signal });
  }
  await wait(metadataTimeoutMs, AbortSignal.any([signal, answered.signal]));
  answered.abort();
}

/**
 * Unloads the video while its file is searched for subtitles, because many accounts allow only one
 * connection.
 */
export function suspendMediaForContainerProbe(mount: Mount): ContainerSubtitleMediaSuspension | null {
  const { video, settings, signal } = mount;
  const streamUrl = video.getAttribute('src');
  // If `isSuspended` is true, an earlier search has unloaded the video, so there is no position to save.
  if (!settings.suspendMediaForContainerSubtitleProbe || mount.player || mount.isSuspended || !streamUrl)
    return null;
  const saved = { currentTime: video.currentTime, shouldResume: !video.paused };
  let isRestored = false;

  mount.isSuspended = true;
  unloadVideo(video);
  const releaseDelayMs = settings.containerSubtitleProbeReleaseDelayMs;
  logSubtitleProbeStep(mount, 'media-suspended', { ...saved, releaseDelayMs });

  return {
    currentTime: saved.currentTime,
    async restoreMediaAfterContainerProbe() {
      if (isRestored || signal.aborted) return;
      isRestored = true;
      video.src = streamUrl;
      video.load();
      await waitForVideoMetadata(mount);
      if (signal.aborted) return;
      mount.isSuspended = false;
      // Errors were ignored while `isSuspended` was true, so the element's error is sent again.
      if (video.error) return void video.dispatchEvent(new Event('error'));
      // The saved time is 0 if the film hadn't begun. By now the video may have jumped to where the person
      // stopped last time, and must stay there.
      if (saved.currentTime > 0) video.currentTime = saved.currentTime;
      logSubtitleProbeStep(mount, 'media-restored', saved);
      mount.emitStatus(saved.shouldResume ? 'loading' : 'paused');
      if (saved.shouldResume) await mount.play();
    },
  };
}
