/*
 * Connects one mount to the code that finds, lists and switches its tracks. The list and the
 * search share one findings object: the search writes to it, and the list reads it afresh at each
 * call, so found tracks appear without further wiring. The findings start empty for each mount,
 * while the caches outlive it.
 */
import type { Mount } from '../mount';
import type { MountTracks } from './contracts';
import { readAudioTracks, readVideoTracks, setAudioTrack, setVideoTrack } from './elementTracks';
import { type Findings, logSubtitleProbeStep, type SubtitleCaches } from './findings';
import { probeMediaInformationAtMount } from './mediaInformation';
import { createOnDemandProbe } from './onDemandProbe';
import { createSubtitleList } from './subtitleList';

function attachTracks(mount: Mount, caches: SubtitleCaches): MountTracks {
  const { video, signal } = mount;
  const findings: Findings = {
    mount,
    ...caches,
    extractedMetadata: [],
    hasMediaInfoMetadataForSession: false,
    discoveredExternalSubtitleTracks: [],
  };
  const list = createSubtitleList(findings);
  const getAudioTracks = () => readAudioTracks(video, findings.extractedMetadata);

  mount.countTracks = () => ({
    subtitleTrackCount: list.readSubtitleTracksSnapshot().length,
    audioTrackCount: getAudioTracks().length,
  });
  const logAddedTrack = () =>
    logSubtitleProbeStep(mount, 'native-addtrack', { textTrackCount: video.textTracks.length });
  // The signal of the mount removes the listener when the mount ends.
  video.textTracks.addEventListener('addtrack', logAddedTrack, { signal });

  return {
    probed: probeMediaInformationAtMount(findings),
    getSubtitleTracks: list.readSubtitleTracksSnapshot,
    ensureSubtitleTracks: createOnDemandProbe(findings, list),
    setSubtitleTrack: list.setSubtitleTrackWithDiscoveredSupport,
    getAudioTracks,
    setAudioTrack: (trackId) => setAudioTrack(video, trackId),
    getVideoTracks: () => readVideoTracks(video, findings.extractedMetadata),
    setVideoTrack: (trackId) => setVideoTrack(video, trackId),
  };
}

export function createLoadedTrackSource() {
  // Created once, outside the returned function, so that all mounts from this source share what
  // earlier searches have found.
  const caches: SubtitleCaches = { containerSubtitleCache: new Map(), externalSubtitleCache: new Map() };
  return (mount: Mount) => attachTracks(mount, caches);
}
