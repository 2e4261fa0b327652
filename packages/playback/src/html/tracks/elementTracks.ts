// Lists the tracks of the video element, with names from the file's metadata. If the element has no tracks,
// those in the metadata are listed instead, but can't be chosen.
import type { PlaybackTrack } from '../../contracts';
import { resolveLanguageDisplayName } from '../../languages';
import type { MediaMetadataTrack } from '../../probing/contracts';
import { selectTracksOfType } from '../../probing/trackTypes';
import { numberTrack, readyTrack } from './labels';

type Metadata = readonly MediaMetadataTrack[];

interface ElementTrack {
  readonly id: string;
  readonly label: string;
  readonly language: string;
}

/** Chromium has these two lists only if its feature `AudioVideoTracks` is switched on. */
interface VideoWithTracks extends HTMLVideoElement {
  readonly audioTracks?: ArrayLike<ElementTrack & { enabled: boolean }>;
  readonly videoTracks?: ArrayLike<ElementTrack & { selected: boolean }>;
}

const toUnavailableTracks = (entries: Metadata, kind: PlaybackTrack['kind']) =>
  entries.map(
    ({ index, title, language }, position): PlaybackTrack => ({
      id: String(index || position),
      label:
        title || (kind !== 'video' && resolveLanguageDisplayName(language)) || numberTrack(kind, position),
      language,
      kind,
      enabled: false,
      selectable: false,
      status: 'unavailable',
    }),
  );

/**
 * Gives a track without a label the name of its language, with a number if several tracks have the same
 * language.
 */
function finishLabels(tracks: readonly PlaybackTrack[]) {
  const names = tracks.map(({ language }) => resolveLanguageDisplayName(language));
  const ordinals = new Map<string, number>();
  return tracks.map((track, position) => {
    const name = names[position];
    if (track.label) return track;
    if (!name) return { ...track, label: numberTrack(track.kind, position) };
    const ordinal = (ordinals.get(name) ?? 0) + 1;
    ordinals.set(name, ordinal);
    return { ...track, label: names.indexOf(name) === names.lastIndexOf(name) ? name : `${name} ${ordinal}` };
  });
}

function readTracks(
  kind: PlaybackTrack['kind'],
  own: ReadonlyArray<ElementTrack & { readonly enabled: boolean }>,
  partners: Metadata,
) {
  if (own.length === 0) return toUnavailableTracks(partners, kind);
  const tracks = own.map(({ id, label, language, enabled }, position): PlaybackTrack => {
    const partner = partners[position];
    return {
      id: id || String(position),
      label:
        kind === 'video' ? label || partner?.title || numberTrack(kind, position) : partner?.title || label,
      language: language || partner?.language || null,
      kind,
      enabled,
      ...readyTrack,
    };
  });
  return finishLabels(tracks);
}

export function readTextTracks({ textTracks }: HTMLVideoElement, metadata: Metadata) {
  const own = Array.from(textTracks, ({ label, language, mode }) => ({
    id: '',
    label,
    language,
    enabled: mode === 'showing',
  }));
  return readTracks('subtitle', own, selectTracksOfType(metadata, 'Text'));
}

export const readAudioTracks = ({ audioTracks = [] }: VideoWithTracks, metadata: Metadata) =>
  readTracks('audio', Array.from(audioTracks), selectTracksOfType(metadata, 'Audio'));

export function readVideoTracks({ videoTracks = [] }: VideoWithTracks, metadata: Metadata) {
  const own = Array.from(videoTracks, ({ id, label, language, selected }) => ({
    id,
    label,
    language,
    enabled: selected,
  }));
  return readTracks('video', own, selectTracksOfType(metadata, 'Video'));
}

/** Shows the track whose position is `trackId`, and hides all others. Returns the shown track. */
export function setTextTrack({ textTracks }: HTMLVideoElement, trackId: string | null) {
  const tracks = Array.from(textTracks);
  const chosen = tracks.find((_track, position) => String(position) === trackId);
  for (const track of tracks) {
    const mode = track === chosen ? 'showing' : 'disabled';
    if (track.mode !== mode) track.mode = mode;
  }
  return chosen;
}

/**
 * Turns on the track with the id or the position `trackId`, and turns off the others. Does nothing if there
 * is no such track.
 */
function switchTrack<Flag extends string>(
  list: ArrayLike<ElementTrack & Record<Flag, boolean>>,
  flag: Flag,
  trackId: string,
) {
  const tracks = Array.from(list);
  const chosen =
    tracks.find(({ id }) => id && id === trackId) ??
    tracks.find((_track, position) => String(position) === trackId);
  if (chosen) for (const track of tracks) Object.assign(track, { [flag]: track === chosen });
  return chosen !== undefined;
}

export const setAudioTrack = ({ audioTracks = [] }: VideoWithTracks, trackId: string) =>
  switchTrack(audioTracks, 'enabled', trackId);

export const setVideoTrack = ({ videoTracks = [] }: VideoWithTracks, trackId: string) =>
  switchTrack(videoTracks, 'selected', trackId);
