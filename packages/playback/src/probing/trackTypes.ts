import type { MediaMetadataTrack } from './contracts';

export const selectTracksOfType = (tracks: readonly MediaMetadataTrack[], type: MediaMetadataTrack['type']) =>
  tracks.filter((track) => track.type === type);

export const countExtractedTextTracks = (tracks: readonly MediaMetadataTrack[]) =>
  selectTracksOfType(tracks, 'Text').length;

export const listCodecs = (tracks: ReadonlyArray<{ readonly codec: string | null }>) =>
  tracks.map(({ codec }) => codec);

export const countTracksByType = (tracks: readonly MediaMetadataTrack[]) => ({
  trackCount: tracks.length,
  textTrackCount: countExtractedTextTracks(tracks),
  audioTrackCount: selectTracksOfType(tracks, 'Audio').length,
  videoTrackCount: selectTracksOfType(tracks, 'Video').length,
});
