import { normalizeLanguageCode } from '../../languages';
import { describeFailure, logPlaybackDebug } from '../../log';
import type { DetectedSubtitleTrack } from '../../probing/contracts';
import { looksLikeTransportStreamUrl, streamUrlHasExtension } from '../candidates';
import { defaultWebPlayerSubtitleProbeTimeoutMs } from '../options';
import { resolveSubtitleLabel } from './labels';

/** This list can be read like an array, although the types of video.js don't say so. */
interface TrackList {
  readonly length: number;
}

/** The functions of a video.js player that are used here. */
interface WebPlayer {
  textTracks(): TrackList;
  on(eventNames: string[], listener: () => void): void;
  ready(listener: () => void): void;
  src(source: string | { src: string; type: string }): void;
  load(): void;
  dispose(): void;
}

const playerOptions = { controls: false, autoplay: false, preload: 'metadata', muted: true };
const readEvents = ['loadedmetadata', 'loadeddata', 'loadedplaylist', 'texttrackchange', 'error'];
/** The tracks are also read after these delays, because they may appear without any event. */
const readDelaysMs = [120, 350, 700];

const readDetectedSubtitleTracksFromTrackList = (list: TrackList) =>
  Array.from(list as ArrayLike<TextTrack>)
    .filter(({ kind }) => kind === 'subtitles' || kind === 'captions')
    .map((track, position): DetectedSubtitleTrack => {
      const language = normalizeLanguageCode(track.language);
      const label = resolveSubtitleLabel(track.label.trim(), language, position);
      return { index: position + 1, language, label, codec: null };
    });

function resolveWebPlayerSubtitleProbeMimeType(url: string) {
  if (looksLikeTransportStreamUrl(url)) return 'video/mp2t';
  if (streamUrlHasExtension(url, /\.mkv(?=$|\?)/i)) return 'video/x-matroska';
  return streamUrlHasExtension(url, /\.mp4(?=$|\?)/i) ? 'video/mp4' : null;
}

function createOffScreenVideo() {
  const host = document.body.appendChild(document.createElement('div'));
  host.style.cssText =
    'position: absolute; left: -99999px; top: -99999px; width: 1px; height: 1px; overflow: hidden';
  const video = host.appendChild(document.createElement('video'));
  Object.assign(video, { preload: 'metadata', muted: true, playsInline: true, crossOrigin: 'anonymous' });
  return { host, video };
}

/** Opens the URL in a hidden element and lists the first subtitle tracks that appear. Never rejects. */
export async function probeWebPlayerSubtitleTracksWithFactory(
  createPlayer: (video: HTMLVideoElement, options: typeof playerOptions) => WebPlayer,
  streamUrl: string,
  timeoutMs: number,
): Promise<DetectedSubtitleTrack[]> {
  const { host, video } = createOffScreenVideo();
  const timers: ReturnType<typeof setTimeout>[] = [];

  const watch = (player: WebPlayer) =>
    new Promise<DetectedSubtitleTrack[]>((resolve) => {
      const read = () => {
        const lists = [player.textTracks(), video.textTracks].map(readDetectedSubtitleTracksFromTrackList);
        const found = lists.find(({ length }) => length > 0);
        if (found) resolve(found);
      };
      timers.push(
        ...readDelaysMs.map((delayMs) => setTimeout(read, delayMs)),
        setTimeout(resolve, timeoutMs > 0 ? timeoutMs : defaultWebPlayerSubtitleProbeTimeoutMs, []),
      );
      player.on(readEvents, read);
      player.ready(read);
      const type = resolveWebPlayerSubtitleProbeMimeType(streamUrl);
      player.src(type ? { src: streamUrl, type } : streamUrl);
      player.load();
    });

  try {
    const player = createPlayer(video, playerOptions);
    return await watch(player).finally(() => player.dispose());
  } catch (error) {
    logPlaybackDebug('web-player-probe-failed', { streamUrl, reason: describeFailure(error) });
    return [];
  } finally {
    for (const timer of timers) clearTimeout(timer);
    host.remove();
  }
}
