import { isPlaybackTrackSelectable } from '../../playerRules';
import type { DetectedSubtitleTrack } from '../../probing/contracts';
import type { DiscoveredSubtitleTrack, Findings } from './findings';
import { mergeDetectedSubtitleTracksIntoMetadata } from './metadata';
import type { SubtitleList } from './subtitleList';
import type { ContainerSubtitleMediaSuspension } from './suspension';

/** One search for subtitles. Each step of the search gets this object. */
export interface ProbeRun {
  readonly findings: Findings;
  readonly list: SubtitleList;
  /** Aborted when the search takes too long or the video is closed. Results that arrive later are dropped. */
  readonly signal: AbortSignal;
  suspension: ContainerSubtitleMediaSuspension | null;
  log(step: string, details?: Readonly<Record<string, unknown>>): void;
  /**
   * Resolves to the result of `work`, or to null when the work has failed or the search has ended meanwhile.
   */
  attempt<Result>(work: Promise<Result>): Promise<Result | null>;
}

export function applyDiscoveredExternalSubtitleTracks(
  { findings }: ProbeRun,
  tracks: readonly DiscoveredSubtitleTrack[],
) {
  findings.discoveredExternalSubtitleTracks = tracks;
  findings.mount.notifyTrackOptionsChanged('discovered-external-subtitles', {
    textTrackCount: tracks.length,
    source: 'subtitle-extractor',
  });
}

/**
 * Adds tracks that were found in the file to the list of subtitles. They are shown there, but can't be
 * chosen.
 */
export function applyDetectedContainerSubtitleTracks(
  { findings }: ProbeRun,
  tracks: readonly DetectedSubtitleTrack[],
) {
  if (tracks.length === 0) return;
  findings.extractedMetadata = mergeDetectedSubtitleTracksIntoMetadata(findings.extractedMetadata, tracks);
  findings.mount.notifyTrackOptionsChanged('detected-container-subtitles', {
    textTrackCount: tracks.length,
    source: 'container-detector',
  });
}

export function countListedTracks({ list }: Pick<ProbeRun, 'list'>) {
  const tracks = list.readSubtitleTracksSnapshot();
  const selectableTrackCount = tracks.filter(isPlaybackTrackSelectable).length;
  return {
    exposedTrackCount: tracks.length,
    selectableTrackCount,
    metadataOnlyTrackCount: tracks.length - selectableTrackCount,
  };
}
