/*
 * Brings the subtitles of the streaming player, of the element and of the search into one list,
 * and switches between them. Reading goes from source to source in a fixed order; choosing goes by
 * the prefix of the id. Cues go through the cue renderer, except for found files with an address,
 * which become a track node in the element. `external` remembers the chosen found track and is
 * dropped together with its node.
 */
import type { PlaybackTrack } from '../../contracts';
import { createCueRenderer } from './cueRenderer';
import { readTextTracks, setTextTrack } from './elementTracks';
import { discoveredIdPrefix, type Findings, type LinkedTrack, logSubtitleProbeStep } from './findings';
import { readyTrack } from './labels';
import {
  findNativeTextTrackForEngineSelection,
  listPlayerSubtitleTracks,
  type PlayerSubtitleTrack,
  readPlayerSubtitleTracksSnapshot,
  switchPlayerSubtitlesOff,
} from './playerSubtitles';

/** A streaming player adds its text track to the element late, so the track is looked for several times. */
const engineTrackLookupDelaysMs = [0, 60, 250, 750];

function createTrackNode({ label, language, url }: LinkedTrack) {
  const fields = {
    kind: 'subtitles',
    label,
    src: url,
    default: true,
    ...(language && { srclang: language }),
  };
  return Object.assign(document.createElement('track'), fields);
}

/** Lists the subtitle tracks of a playback, and switches between them. */
export function createSubtitleList(findings: Findings) {
  const { mount } = findings;
  const { video } = mount;
  const renderer = createCueRenderer(mount);
  // `injectedNode` is missing when the cues were handed to the renderer and no node was needed.
  let external: { readonly trackId: string; readonly injectedNode?: HTMLTrackElement } | null = null;
  const lookups: ReturnType<typeof setTimeout>[] = [];

  function cancelLookups() {
    for (const timer of lookups.splice(0)) clearTimeout(timer);
  }

  function dropExternalTrack() {
    external?.injectedNode?.remove();
    external = null;
  }

  function clear() {
    dropExternalTrack();
    renderer.clearExternalSubtitleCueRenderer();
  }

  mount.signal.addEventListener('abort', () => {
    cancelLookups();
    dropExternalTrack();
  });

  // The injected node adds a text track to the element too. If it counted here, the next reading
  // of the list would take it for the video's own and remove it.
  const hasNativeSubtitleTracks = () =>
    Array.from(video.textTracks).some((track) => track !== external?.injectedNode?.track);

  function readNativeTracks() {
    // The video has subtitle tracks of its own now. So external subtitles that were chosen before are
    // switched off.
    if (external) clear();
    // While the renderer follows a track, the id of that track decides which one is enabled, not
    // what `readTextTracks` reports.
    const followedId = renderer.getTrackId();
    const tracks = readTextTracks(video, findings.extractedMetadata);
    return followedId === null
      ? tracks
      : tracks.map((track) => ({ ...track, enabled: track.id === followedId }));
  }

  const readDiscoveredSubtitleTracksSnapshot = () =>
    findings.discoveredExternalSubtitleTracks.map(
      ({ id, label, language }): PlaybackTrack => ({
        id,
        label,
        language,
        kind: 'subtitle',
        enabled: id === external?.trackId,
        ...readyTrack,
      }),
    );

  /** Returns the tracks of the first source that has any. Tracks of several sources are never mixed. */
  function readSubtitleTracksSnapshot(): PlaybackTrack[] {
    const ofPlayer = readPlayerSubtitleTracksSnapshot(mount.player);
    if (ofPlayer.length > 0) return ofPlayer;
    if (hasNativeSubtitleTracks()) return readNativeTracks();
    const discovered = readDiscoveredSubtitleTracksSnapshot();
    return discovered.length > 0 ? discovered : readTextTracks(video, findings.extractedMetadata);
  }

  function scheduleEngineTextTrackCueRenderer(track: PlayerSubtitleTrack) {
    // A look still waiting for the previous choice would start the renderer on the wrong track.
    cancelLookups();
    const follow = () => {
      const textTrack = findNativeTextTrackForEngineSelection(Array.from(video.textTracks), track);
      if (!textTrack) return;
      cancelLookups();
      renderer.startNativeTextTrackCueRenderer(textTrack, track.id);
    };
    // All four timers start together, so the last look is 750 milliseconds after the choice. The
    // first that finds a track cancels the rest.
    lookups.push(...engineTrackLookupDelaysMs.map((delayMs) => setTimeout(follow, delayMs)));
  }

  function selectPlayerTrack(track: PlayerSubtitleTrack) {
    track.select();
    scheduleEngineTextTrackCueRenderer(track);
    mount.notifyTrackOptionsChanged(`${mount.player?.engine}-subtitle-selected`, { trackId: track.id });
    return true;
  }

  function enableDiscoveredExternalSubtitleTrack(trackId: string) {
    const discovered = findings.discoveredExternalSubtitleTracks;
    const track = discovered.find(({ id }) => id === trackId);
    if (!track) {
      const available = discovered.map(({ id }) => id);
      logSubtitleProbeStep(mount, 'enable-external-track-not-found', { trackId, available });
      return false;
    }
    const { label, language } = track;
    const url = 'url' in track ? track.url : null;
    logSubtitleProbeStep(mount, 'enable-external-track-start', { trackId, label, language, url });
    // The element's own track goes off before the new one starts, or two subtitles could be seen
    // at once.
    setTextTrack(video, null);
    dropExternalTrack();
    if ('cues' in track) {
      external = { trackId };
      renderer.startExternalSubtitleCueRenderer(track);
      return true;
    }
    // Ends cues that an earlier choice left in the renderer, since from here the element draws
    // them itself.
    renderer.clearExternalSubtitleCueRenderer();
    const injectedNode = video.appendChild(createTrackNode(track));
    external = { trackId, injectedNode };
    injectedNode.track.mode = 'showing';
    logSubtitleProbeStep(mount, 'enable-external-track-injected', {
      trackId,
      trackMode: injectedNode.track.mode,
      cueCount: 0,
    });
    return true;
  }

  function setSubtitleTrackWithDiscoveredSupport(trackId: string | null) {
    const { player } = mount;
    // Ids of the player are settled first. One that is no longer in its list returns false and
    // leaves the current subtitles as they are.
    if (player && trackId?.startsWith(`${player.engine}:`)) {
      const track = listPlayerSubtitleTracks(player).find(({ id }) => id === trackId);
      return track ? selectPlayerTrack(track) : false;
    }
    cancelLookups();
    if (trackId?.startsWith(discoveredIdPrefix)) return enableDiscoveredExternalSubtitleTrack(trackId);
    // Only null switches the player off here; without this it would go on with its own track.
    if (trackId === null) switchPlayerSubtitlesOff(player);
    clear();
    const textTrack = setTextTrack(video, trackId);
    if (trackId === null) return true;
    if (textTrack) renderer.startNativeTextTrackCueRenderer(textTrack, trackId);
    return textTrack !== undefined;
  }

  return { readSubtitleTracksSnapshot, setSubtitleTrackWithDiscoveredSupport, hasNativeSubtitleTracks };
}

export type SubtitleList = ReturnType<typeof createSubtitleList>;
