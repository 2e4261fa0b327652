import type { PlaybackSession, PlaybackStatus } from '../contracts';
import { describeFailure, logPlaybackDebug } from '../log';

export interface MediaErrorDetails {
  readonly code: number | null;
  readonly codeName: string | null;
  readonly message: string | null;
}

export const decodeErrorCode = 3;
export const unsupportedSourceCode = 4;

const codeNames: Readonly<Record<number, string>> = {
  1: 'MEDIA_ERR_ABORTED',
  2: 'MEDIA_ERR_NETWORK',
  [decodeErrorCode]: 'MEDIA_ERR_DECODE',
  [unsupportedSourceCode]: 'MEDIA_ERR_SRC_NOT_SUPPORTED',
};

const describeMediaError = (code: number | null, message: string | null): MediaErrorDetails => ({
  code,
  codeName: code === null ? null : (codeNames[code] ?? null),
  message,
});

export const readMediaErrorDetails = ({ error }: HTMLVideoElement) =>
  describeMediaError(error?.code ?? null, error?.message ?? null);

/** Describes the failure of a streaming player in the same way as an error of the video element. */
export const unsupportedSource = (message: string) => describeMediaError(unsupportedSourceCode, message);

export const readSourceUrl = (video: HTMLVideoElement) => video.currentSrc || video.getAttribute('src') || '';

export const readElementState = (video: HTMLVideoElement) => ({
  readyState: video.readyState,
  networkState: video.networkState,
  mediaError: readMediaErrorDetails(video),
});

function restoreAudibleVideoOutput(video: HTMLVideoElement) {
  video.defaultMuted = false;
  video.muted = false;
  if (!(video.volume > 0)) video.volume = 1;
}

function silence(video: HTMLVideoElement) {
  video.defaultMuted = true;
  video.muted = true;
  video.volume = 0;
}

/**
 * Prepares the element, but doesn't load the stream. The player that is chosen later does this, so that the
 * provider gets only one request.
 */
export function prepareVideoElement(video: HTMLVideoElement, session: PlaybackSession, isMuted: boolean) {
  video.autoplay = false;
  video.controls = false;
  video.loop = false;
  video.playsInline = true;
  video.preload = session.isLive ? 'auto' : 'metadata';
  if (isMuted) silence(video);
  else restoreAudibleVideoOutput(video);
  if (!session.isLive && session.imageUrl) video.poster = session.imageUrl;
  else video.removeAttribute('poster');
  video.replaceChildren();
}

/** Ends the element's connection. Setting an empty `src` would end it too, but with an error event. */
export function unloadVideo(video: HTMLVideoElement) {
  video.pause();
  video.removeAttribute('src');
  video.load();
}

/**
 * "overtaken" means that a pause, another source or a broken source came before playback could start. The
 * element's own events report these cases, so the caller must neither play again nor report "paused".
 */
async function requestPlay(video: HTMLVideoElement): Promise<'playing' | 'overtaken' | 'refused'> {
  const streamUrl = readSourceUrl(video);
  try {
    await video.play();
    return 'playing';
  } catch (error) {
    const reason = describeFailure(error);
    logPlaybackDebug('play promise rejected', { streamUrl, reason, ...readElementState(video) });
    const name = error instanceof DOMException ? error.name : '';
    return name === 'AbortError' || name === 'NotSupportedError' ? 'overtaken' : 'refused';
  }
}

/** Plays the video, without sound if the browser refuses to start it with sound. Never rejects. */
export async function playVideo(
  video: HTMLVideoElement,
  emitStatus: (status: PlaybackStatus) => void,
  mutedPlayback: boolean,
) {
  if (mutedPlayback) silence(video);
  else restoreAudibleVideoOutput(video);
  if ((await requestPlay(video)) !== 'refused') return;
  if (video.muted) return emitStatus('paused');

  video.muted = true;
  const outcome = await requestPlay(video);
  if (outcome === 'refused') emitStatus('paused');
  if (outcome !== 'playing') return;
  const streamUrl = readSourceUrl(video);
  logPlaybackDebug('play succeeded after muted fallback', { streamUrl });
  restoreAudibleVideoOutput(video);
  if (video.muted) logPlaybackDebug('play unlocked while muted; manual unmute required', { streamUrl });
  else await requestPlay(video);
}
