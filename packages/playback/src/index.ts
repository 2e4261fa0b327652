export {
  nativePlayerCloseEvent,
  type PlaybackAdapter,
  type PlaybackCapabilities,
  type PlaybackIntent,
  type PlaybackMountInput,
  type PlaybackProgressSnapshot,
  type PlaybackSession,
  type PlaybackStatus,
  type PlaybackTrack,
  resolvePlaybackSessionKey,
} from './contracts';
export { createHtmlPlaybackAdapter } from './html/adapter';
export { iso639DisplayNames, normalizeLanguageCode, resolveLanguageDisplayName } from './languages';
export { describePlaybackResourceUrl } from './log';
export { createDesktopPlaybackAdapter, waitForNativePlayerClose } from './native/adapter';
export {
  createDesktopMpvSessionId,
  desktopDownloadStreamPrefix,
  normalizeHostTitle,
  resolveDesktopDownloadTaskId,
} from './native/session';
export { readSurfaceBounds } from './native/surface';
export {
  isPlaybackBackKey,
  isPlaybackTrackSelectable,
  normalizePlaybackVolume,
  playbackBackKeyCodes,
  playbackBackKeys,
  resolveAlternateUrl,
  resolveCatchupAlternateUrl,
  resolveDefaultFocusedId,
  resolvePlaybackMuteVolume,
  resolveSidebarArrowAction,
} from './playerRules';
export {
  applyPlaybackProgress,
  canSeekPlayback,
  clampPlaybackPosition,
  createPlaybackProgressSnapshot,
  formatPlaybackClock,
  isPlaybackComplete,
  padTwoDigits,
  resolvePlaybackTime,
} from './progress';
export { createPlaybackSession, isCatchupReferenceId, resolveProviderUrl } from './session';
export { noteStreamEnd } from './streamEnds';
