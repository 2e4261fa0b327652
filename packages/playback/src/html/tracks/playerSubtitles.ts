// The subtitles of the HLS and the DASH player. Both show the chosen track as a text track of the element.
import type Hls from 'hls.js';
import type shaka from 'shaka-player';
import type { PlaybackTrack } from '../../contracts';
import { normalizeLanguageCode } from '../../languages';
import type { StreamingPlayer } from '../players/contracts';
import { readyTrack, resolveSubtitleLabel } from './labels';

/**
 * The common form of a track of either player. `select` talks to the player itself, so an entry is
 * good only for the player it was read from.
 */
export interface PlayerSubtitleTrack {
  readonly id: string;
  readonly label: string | null;
  readonly language: string | null;
  readonly enabled: boolean;
  /** The position in the element's `textTracks` at which the player's text track is expected. */
  readonly preferredIndex?: number;
  select(): void;
}

const listDashTracks = (player: shaka.Player) =>
  player.getTextTracks().map(
    (track): PlayerSubtitleTrack => ({
      id: `dash-player:${track.id}`,
      label: track.label,
      language: normalizeLanguageCode(track.language),
      enabled: track.active,
      select: () => player.selectTextTrack(track),
    }),
  );

/**
 * The id is made from the position, as `hls.subtitleTrack` also expects a position: the second
 * track is `hls-player:1`.
 */
const listHlsTracks = (hls: Hls) =>
  hls.subtitleTracks.map(
    ({ name, lang }, position): PlayerSubtitleTrack => ({
      id: `hls-player:${position}`,
      label: name,
      language: normalizeLanguageCode(lang),
      enabled: hls.subtitleTrack === position,
      preferredIndex: position,
      select() {
        hls.subtitleTrack = position;
        hls.subtitleDisplay = true;
      },
    }),
  );

/**
 * Without a player, or with another engine, the list is empty, and the caller can turn to other
 * sources.
 */
export function listPlayerSubtitleTracks(player: StreamingPlayer | null) {
  if (player?.engine === 'dash-player') return listDashTracks(player.instance);
  return player?.engine === 'hls-player' ? listHlsTracks(player.instance) : [];
}

export const readPlayerSubtitleTracksSnapshot = (player: StreamingPlayer | null) =>
  listPlayerSubtitleTracks(player).map(
    ({ id, label, language, enabled }, position): PlaybackTrack => ({
      id,
      label: resolveSubtitleLabel(label, language, position),
      language,
      kind: 'subtitle',
      enabled,
      ...readyTrack,
    }),
  );

export function switchPlayerSubtitlesOff(player: StreamingPlayer | null) {
  if (player?.engine === 'dash-player') player.instance.selectTextTrack(null);
  if (player?.engine !== 'hls-player') return;
  // In hls.js, -1 means that no subtitle track is chosen.
  player.instance.subtitleTrack = -1;
  player.instance.subtitleDisplay = false;
}

/**
 * Blank labels become null, so that two tracks without a label don't count as alike.
 */
const foldLabel = (label: string | null) => label?.trim().toLowerCase() || null;

/**
 * Tries the expected position, then a match in language or label, then a track that isn't
 * disabled, then a sole track. DASH tracks have no expected position; -1 finds nothing in the
 * array, and the names decide. For HLS position 1 with two text tracks, the second is taken
 * whatever its language.
 */
export function findNativeTextTrackForEngineSelection(
  tracks: readonly TextTrack[],
  { preferredIndex = -1, language, label }: PlayerSubtitleTrack,
) {
  const isNamedAlike = (track: TextTrack) =>
    (language && normalizeLanguageCode(track.language) === language) ||
    (foldLabel(label) && foldLabel(track.label) === foldLabel(label));
  return (
    tracks[preferredIndex] ??
    tracks.find(isNamedAlike) ??
    tracks.find(({ mode }) => mode !== 'disabled') ??
    (tracks.length === 1 ? tracks[0] : undefined)
  );
}
