/*
 * Asks for the list of tracks in the file of a film and keeps the answer in the findings of the
 * mount. New entries are merged into the known metadata first, and only then is the change
 * announced, so whoever reacts reads the new list. A later search for subtitles uses the same
 * request and the same merge.
 */
import { describeFailure } from '../../log';
import type { MediaMetadataTrack } from '../../probing/contracts';
import { countTracksByType } from '../../probing/trackTypes';
import type { Mount } from '../mount';
import { type Findings, logSubtitleProbeStep, mapAuxiliaryResourceUrl } from './findings';
import { extractMediaMetadata } from './loaders';
import { mergeExtractedMetadata } from './metadata';

export const fetchMediaInformation = (mount: Mount) =>
  extractMediaMetadata(mapAuxiliaryResourceUrl(mount, mount.session.streamUrl, 'metadata-probe'));

export function applyMediaInformation(
  findings: Findings,
  tracks: readonly MediaMetadataTrack[],
  reason: string,
) {
  findings.extractedMetadata = mergeExtractedMetadata(findings.extractedMetadata, tracks);
  findings.mount.notifyTrackOptionsChanged(reason, countTracksByType(tracks));
}

/**
 * Finds out which tracks a film has, before the film starts. Never rejects, because the film can be played
 * without this.
 */
export async function probeMediaInformationAtMount(findings: Findings) {
  const { mount } = findings;
  if (mount.session.isLive || !mount.settings.probeVodMetadata) return;
  try {
    applyMediaInformation(findings, await fetchMediaInformation(mount), 'mediainfo-background-probe');
  } catch (error) {
    logSubtitleProbeStep(mount, 'mediainfo-failed', { reason: describeFailure(error) });
  }
  // Set after a failure too, so a later search for subtitles doesn't send the same request again.
  findings.hasMediaInfoMetadataForSession = true;
}
