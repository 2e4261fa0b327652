export { PlaybackOverlay } from './player/PlaybackOverlay';
export { SettingsRoute } from './settings/SettingsRoute';
