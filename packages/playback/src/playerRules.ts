import type { PlaybackStatus, PlaybackTrack } from './contracts';
import { isCatchupReferenceId } from './session';

interface SidebarArrowInput {
  readonly direction: 'left' | 'right' | 'up' | 'down';
  readonly isSidebarOpen: boolean;
  readonly isProgressFocused: boolean;
  readonly isControlsFocused: boolean;
}

/** Returns what an arrow key does to the list of channels or episodes beside the video. */
export function resolveSidebarArrowAction(
  input: SidebarArrowInput,
): 'passthrough' | 'close' | 'open' | 'none' {
  if (input.isProgressFocused) return 'passthrough';
  if (input.direction !== 'left') return 'none';
  if (input.isSidebarOpen) return 'close';
  return input.isControlsFocused ? 'none' : 'open';
}

export const resolveDefaultFocusedId = (items: ReadonlyArray<{ readonly id: string }>, currentId: string) =>
  (items.find(({ id }) => id === currentId) ?? items[0])?.id ?? null;

interface AlternateUrlInput {
  readonly status: PlaybackStatus;
  readonly hasRetried: boolean;
  readonly referenceId: string;
  readonly playbackUrl: string | null;
}

/** Returns the URL for a second try after a channel or past programme has failed, or null if there is none. */
export function resolveAlternateUrl({ status, hasRetried, referenceId, playbackUrl }: AlternateUrlInput) {
  if ((status !== 'error' && status !== 'refused') || hasRetried) return null;
  return isCatchupReferenceId(referenceId)
    ? resolveCatchupAlternateUrl(playbackUrl)
    : resolveChannelAlternateUrl(playbackUrl);
}

/** Some panels name HLS among their formats, but have switched it off. Their channels play as plain ".ts". */
function resolveChannelAlternateUrl(playbackUrl: string | null) {
  const url = playbackUrl && URL.parse(playbackUrl);
  if (!url || !/\/live\/[^/]+\/[^/]+\/\d+\.m3u8$/.test(url.pathname)) return null;
  url.pathname = url.pathname.replace(/m3u8$/, 'ts');
  return url.href;
}

/** Some providers want a file extension in the URL of a past programme, and others want none. */
export function resolveCatchupAlternateUrl(playbackUrl: string | null) {
  const url = playbackUrl && URL.canParse(playbackUrl) ? new URL(playbackUrl) : null;
  if (!url) return null;
  const segments = url.pathname.split('/').filter(Boolean);
  const marker = segments.lastIndexOf('timeshift');
  const last = segments.at(-1);
  if (marker < 0 || segments.length - marker - 1 < 5 || !last) return null;
  const dot = last.lastIndexOf('.');
  url.pathname = `/${[...segments.slice(0, -1), dot > 0 ? last.slice(0, dot) : `${last}.ts`].join('/')}`;
  return url.href;
}

export const playbackBackKeys: readonly string[] = [
  'backspace',
  'escape',
  'goback',
  'browserback',
  'back',
  'tvback',
  'backbutton',
  'xf86back',
];
/** The key codes that mean Back: Backspace, Escape, the browser's Back key and two television remotes. */
export const playbackBackKeyCodes: readonly number[] = [8, 27, 166, 461, 10009];

export const isPlaybackBackKey = ({ key, keyCode }: { readonly key?: string; readonly keyCode?: number }) =>
  playbackBackKeys.includes((key ?? '').toLowerCase()) || playbackBackKeyCodes.includes(keyCode ?? 0);

/** Returns a volume from 0 to 100. A value that isn't a number gives 100. */
export const normalizePlaybackVolume = (value: unknown) =>
  typeof value === 'number' && Number.isFinite(value) ? Math.min(Math.max(Math.round(value), 0), 100) : 100;

/** Returns the volume to which the mute button switches: 0, or the last volume above 0. */
export const resolvePlaybackMuteVolume = (currentVolume: unknown, lastAudibleVolume: unknown) =>
  normalizePlaybackVolume(currentVolume) > 0 ? 0 : normalizePlaybackVolume(lastAudibleVolume) || 100;

export const isPlaybackTrackSelectable = (track: Partial<Pick<PlaybackTrack, 'selectable'>>) =>
  track.selectable !== false;
