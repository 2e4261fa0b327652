import { createHtmlPlaybackAdapter } from '../adapter';
import { createTestSession } from './session';

/**
 * Plays one second of the stream. `isFed` is false if the video element has loaded the URL itself, without a
 * streaming player.
 */
export default (streamUrl: string) =>
  new Promise((resolve, reject) => {
    const video = document.body.appendChild(document.createElement('video'));
    video.addEventListener('timeupdate', () => {
      if (video.currentTime > 1)
        resolve({ width: video.videoWidth, isFed: !video.currentSrc.startsWith('http') });
    });
    const options = {
      enginePreference: 'dash-player-first',
      mutedPlayback: true,
      probeVodMetadata: false,
    } as const;
    createHtmlPlaybackAdapter(options).mount({
      session: createTestSession(streamUrl, { isLive: false }),
      host: { video, surface: null },
      onStatusChange: (status) => status === 'error' && reject(new Error('The stream does not play.')),
      onProgress: () => undefined,
    });
  });
