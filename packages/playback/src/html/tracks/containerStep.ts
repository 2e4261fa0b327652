/*
 * Searches the stream's own file for subtitles and turns extracted cues into tracks that can be
 * chosen. The media may be suspended during the search and is restored at its end. Detection comes
 * first and its tracks are applied at once, so they're known even if no cues follow. Cues are
 * extracted, or taken from the cache, only if there are no native subtitle tracks. The `ProbeRun`
 * carries the signal, the suspension and the findings through all steps.
 */
import type {
  ContainerSubtitleContent,
  ContainerSubtitles,
  DetectedSubtitleTrack,
} from '../../probing/contracts';
import { countExtractedTextTracks, listCodecs } from '../../probing/trackTypes';
import {
  type CueTrack,
  discoveredIdPrefix,
  mapAuxiliaryResourceUrl,
  rememberSubtitleCacheValue,
} from './findings';
import { resolveSubtitleLabel } from './labels';
import { detectContainerSubtitleTracks, extractContainerSubtitleContent } from './loaders';
import { mergeDetectedSubtitleTrackLists, readDetectedSubtitleTracksFromMetadata } from './metadata';
import {
  applyDetectedContainerSubtitleTracks,
  applyDiscoveredExternalSubtitleTracks,
  countListedTracks,
  type ProbeRun,
} from './probeRun';
import { suspendMediaForContainerProbe } from './suspension';
import { wait } from './wait';

type Candidates = readonly DetectedSubtitleTrack[];

/**
 * The contents are an array that also carries these figures as properties. Spreading the array
 * itself into a log entry would add each track's contents under its index.
 */
function readSubtitleExtractionStats(contents: ContainerSubtitles) {
  const { bytesScanned, complete, foregroundBudgetBytes, usedCueIndex, fetchedClusterCount } = contents;
  return { bytesScanned, complete, foregroundBudgetBytes, usedCueIndex, fetchedClusterCount };
}

/**
 * The track index decides, and the position in the list is only the fallback. With candidates of
 * index 2 and 3, content at position 0 gets the second one if its `trackIndex` is 3, but the first
 * one if it's 7. The result is undefined if the position is past the end too.
 */
const findDetectedSubtitleTrackMatch = (
  candidates: Candidates,
  content: ContainerSubtitleContent,
  position: number,
) => candidates.find(({ index }) => index === content.trackIndex) ?? candidates[position];

const mapExtracted = (contents: ContainerSubtitles, candidates: Candidates) =>
  contents.map((content, position): CueTrack => {
    const candidate = findDetectedSubtitleTrackMatch(candidates, content, position);
    // What the extraction reports goes before what the matched candidate says. The candidate only
    // fills gaps.
    const language = content.language ?? candidate?.language ?? null;
    return {
      id: `${discoveredIdPrefix}container:${position}`,
      label: resolveSubtitleLabel(content.label ?? candidate?.label, language, position),
      language,
      cues: content.cues,
      complete: content.complete,
    };
  });

/** Results are cached even if they arrive after the time-out, so that the next search finds them. */
async function extractOrRecall({ findings, suspension, signal }: ProbeRun, url: string) {
  const { containerSubtitleCache, mount } = findings;
  // The key is the URL alone, so a hit is returned whatever the current playback position is.
  const cached = containerSubtitleCache.get(url);
  if (cached) return cached;
  // While the media is suspended, the position is read from the suspension instead of the element.
  // A position of 12.5 seconds gives 12500.
  const preferredTimeMs = Math.floor((suspension ?? mount.video).currentTime * 1000);
  const contents = await extractContainerSubtitleContent(url, { signal, preferredTimeMs });
  // An extraction that was stopped by the mount's end may be incomplete, so its result isn't cached.
  if (contents.length > 0 && !mount.signal.aborted)
    rememberSubtitleCacheValue(containerSubtitleCache, url, contents);
  return contents;
}

/**
 * Returns true only after cue tracks have been applied to the run. Extraction that is switched
 * off, gives no result or finds nothing returns false.
 */
async function extract(run: ProbeRun, url: string, detected: Candidates) {
  const { extractedMetadata, mount } = run.findings;
  const candidates = mergeDetectedSubtitleTrackLists(
    detected,
    readDetectedSubtitleTracksFromMetadata(extractedMetadata),
  );
  const about = {
    nativeTrackCount: mount.video.textTracks.length,
    detectedTrackCount: detected.length,
    mediaInfoTextTrackCount: countExtractedTextTracks(extractedMetadata),
    ...countListedTracks(run),
    codecs: listCodecs(candidates),
  };
  if (!mount.settings.enableContainerSubtitleExtraction) {
    const reason = mount.settings.containerSubtitleExtractionDisabledReason;
    run.log('ensure-container-extraction-skipped', { reason, ...about });
    return false;
  }

  run.log('ensure-container-extracting', about);
  const contents = await run.attempt(extractOrRecall(run, url));
  // An empty array is truthy, so it passes this test and gets its own log entry below.
  if (!contents) return false;
  const stats = readSubtitleExtractionStats(contents);
  if (contents.length === 0) {
    run.log('ensure-container-extraction-empty', { ...about, ...stats });
    return false;
  }
  const tracks = mapExtracted(contents, candidates);
  applyDiscoveredExternalSubtitleTracks(run, tracks);
  run.log('ensure-container-extracted', {
    trackCount: tracks.length,
    ...stats,
    codecs: contents.map(
      (content, position) =>
        content.codec ?? findDetectedSubtitleTrackMatch(candidates, content, position)?.codec ?? null,
    ),
    tracks: tracks.map(({ id, label, language }) => ({ id, label, language })),
  });
  return true;
}

async function readContainer(run: ProbeRun) {
  const { mount } = run.findings;
  const url = mapAuxiliaryResourceUrl(mount, mount.session.streamUrl, 'container-subtitle-probe');
  run.log('ensure-container-probe-start', { nativeTrackCount: mount.video.textTracks.length });
  // A detection without a result counts as an empty list, and extraction is still tried after it.
  const detected = (await run.attempt(detectContainerSubtitleTracks(url))) ?? [];
  // The detection isn't given the signal, so the run may have ended meanwhile. Its tracks must not
  // be applied then.
  if (run.signal.aborted) return false;
  run.log('ensure-container-detected', {
    trackCount: detected.length,
    codecs: listCodecs(detected),
    tracks: detected,
  });
  applyDetectedContainerSubtitleTracks(run, detected);

  // False means here that this step has added no tracks, not that the film has no subtitles.
  if (run.list.hasNativeSubtitleTracks()) return false;
  if (await extract(run, url, detected)) return true;
  if (detected.length > 0 && !run.signal.aborted) {
    run.log('ensure-container-metadata-only', {
      detectedTrackCount: detected.length,
      ...countListedTracks(run),
      reason: 'detected-without-cue-backed-track',
      tracks: run.list.readSubtitleTracksSnapshot(),
    });
  }
  return false;
}

/** Looks for subtitles in the media file itself. Returns whether it has found some that can be chosen. */
export async function probeContainer(run: ProbeRun) {
  const { mount } = run.findings;
  // Kept on the run because `extractOrRecall` takes the playback position from it.
  run.suspension = suspendMediaForContainerProbe(mount);
  try {
    // A provider takes a moment to notice that a connection has ended.
    if (run.suspension) await wait(mount.settings.containerSubtitleProbeReleaseDelayMs, run.signal);
    // The `await` is needed: without it, `finally` would restore the media while the container is
    // still being read.
    return !run.signal.aborted && (await readContainer(run));
  } finally {
    await run.suspension?.restoreMediaAfterContainerProbe();
  }
}
