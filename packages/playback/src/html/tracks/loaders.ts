import { createPlayerLoader } from '../players/loaders';
import { probeWebPlayerSubtitleTracksWithFactory } from './webPlayerProbe';

/**
 * Returns a function that loads its code when it is first called. Tests replace that code: they set a global
 * variable whose name is the value of `hook`.
 */
function loadOnUse<Input extends unknown[], Result>(
  hook: string,
  load: () => Promise<(...input: Input) => Promise<Result>>,
) {
  return async (...input: Input): Promise<Result> =>
    (Reflect.get(globalThis, hook) ?? (await load()))(...input);
}

export const extractMediaMetadata = loadOnUse(
  '__QELVO_TEST_EXTRACT_MEDIA_METADATA__',
  async () => (await import('../../probing/mediaInfo/probe')).extractMediaMetadata,
);

export const detectContainerSubtitleTracks = loadOnUse(
  '__QELVO_TEST_DETECT_CONTAINER_SUBTITLE_TRACKS__',
  async () => (await import('../../probing/subtitleDetector')).detectContainerSubtitleTracks,
);

export const extractContainerSubtitleContent = loadOnUse(
  '__QELVO_TEST_EXTRACT_CONTAINER_SUBTITLES__',
  async () => (await import('../../probing/subtitleExtractor')).extractContainerSubtitles,
);

const resolveProbeWebPlayerSubtitleTracks = createPlayerLoader(
  '__QELVO_TEST_PROBE_WEB_PLAYER_SUBTITLE_TRACKS__',
  async () => {
    const { default: videojs } = await import('video.js');
    // video.js would write whole URLs to the console, and these contain the account's password.
    videojs.log.level('off');
    return (url: string, timeoutMs: number) =>
      probeWebPlayerSubtitleTracksWithFactory(videojs, url, timeoutMs);
  },
);

export const detectWebPlayerSubtitleTracks = async (url: string, timeoutMs: number) =>
  (await resolveProbeWebPlayerSubtitleTracks())?.(url, timeoutMs) ?? [];
