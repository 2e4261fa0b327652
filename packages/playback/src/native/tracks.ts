import type { NativePlayerTrack } from '@qelvo/bridge';
import type { PlaybackTrack } from '../contracts';

const kindWords = { subtitle: 'Subtitle', audio: 'Audio', video: 'Video' };

export const mapDesktopMpvTrack = (track: NativePlayerTrack): PlaybackTrack => ({
  id: track.id,
  label:
    track.title ||
    track.language?.toUpperCase() ||
    track.codec?.toUpperCase() ||
    `${kindWords[track.kind]} ${track.id}`,
  language: track.language || null,
  kind: track.kind,
  enabled: track.selected,
  selectable: true,
  status: 'ready',
});
