import { unloadVideo } from '../element';
import type { Mount } from '../mount';
import { logSubtitleProbeStep } from './findings';
import { wait } from './wait';

export interface ContainerSubtitleMediaSuspension {
  /** Seconds. */
  readonly currentTime: number;
  /** Only the first call acts: a probe's end and its time-out both make one. */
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

/** Makes the element let go of its file, so that a probe can have the account's one connection. */
export function suspendMediaForContainerProbe(mount: Mount): ContainerSubtitleMediaSuspension | null {
  const { video, settings, signal } = mount;
  const streamUrl = video.getAttribute('src');
  // An element that an earlier probe is still restoring has no time yet that could be saved.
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
      // The mount did not listen when the element failed, and would wait for ever.
      if (video.error) return void video.dispatchEvent(new Event('error'));
      // A film that had not begun has just been sent to its resume position.
      if (saved.currentTime > 0) video.currentTime = saved.currentTime;
      logSubtitleProbeStep(mount, 'media-restored', saved);
      mount.emitStatus(saved.shouldResume ? 'loading' : 'paused');
      if (saved.shouldResume) await mount.play();
    },
  };
}
