export { SettingsRoute } from './placeholder/mainScreens';
export { PlaybackOverlay } from './player/PlaybackOverlay';
