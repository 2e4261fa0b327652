import type { MediaMetadataTrack } from './contracts';

export const selectTracksOfType = (tracks: readonly MediaMetadataTrack[], type: MediaMetadataTrack['type']) =>
  tracks.filter((track) => track.type === type);

/** For the log. */
export const countTracksByType = (tracks: readonly MediaMetadataTrack[]) => ({
  trackCount: tracks.length,
  textTrackCount: selectTracksOfType(tracks, 'Text').length,
  audioTrackCount: selectTracksOfType(tracks, 'Audio').length,
  videoTrackCount: selectTracksOfType(tracks, 'Video').length,
});
