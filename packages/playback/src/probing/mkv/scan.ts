/*
 * Finds subtitle cues in the bytes at hand without making any request. A normal pass walks through
 * each segment in file order and collects the time scale, the tracks and the cues in one shared
 * scan state. If something is still lacking, searches by element id follow: first for the segment,
 * then for the tracks, and last for the clusters, which can't be read before the tracks are known.
 */
import { type DataRange, wholeOf } from '../bytes';
import type { ContainerSubtitleContent } from '../contracts';
import { logExtractor } from '../log';
import {
  buildMkvSubtitleResults,
  countMkvCues,
  createMkvCuesByTrack,
  defaultTimestampScaleNs,
  type MkvCuesByTrack,
  parseMkvCluster,
  parseMkvTimestampScale,
} from './blocks';
import { findEbmlChildren, findEbmlElementRanges, iterateEbmlElements } from './ebml';
import { mkvIdCluster, mkvIdSegment, mkvIdSegmentInfo, mkvIdTracks } from './ids';
import {
  describeMkvTracks,
  type MkvSubtitleTrack,
  parseMkvSubtitleTracks,
  recoverMkvTracksElements,
} from './tracks';

const maxRecoveredSegments = 4;
const maxRecoveredClusters = 2048;

/** What is known so far about `bytes`, the first part of a Matroska file. */
interface Scan {
  readonly bytes: Uint8Array;
  timestampScaleNs: number;
  tracks: readonly MkvSubtitleTrack[];
  cuesByTrack: MkvCuesByTrack;
}

/**
 * A later element replaces the tracks instead of adding to them. The map is rebuilt in the same
 * step, so that it fits the new tracks.
 */
function takeTracks(scan: Scan, element: DataRange) {
  scan.tracks = parseMkvSubtitleTracks(scan.bytes, element);
  scan.cuesByTrack = createMkvCuesByTrack(scan.tracks, scan.cuesByTrack);
}

/**
 * Works in a single pass, so the order of the children counts: a cluster is parsed with the scale
 * and tracks found before it, and one that comes before any subtitle track is passed over.
 */
function scanSegment(scan: Scan, segment: DataRange, source: string) {
  let clusterCount = 0;
  for (const child of iterateEbmlElements(scan.bytes, segment)) {
    if (child.id === mkvIdSegmentInfo) {
      // An element without a scale leaves the earlier value in place.
      scan.timestampScaleNs = parseMkvTimestampScale(scan.bytes, child) ?? scan.timestampScaleNs;
      logExtractor('mkv-timestamp-scale', { timestampScaleNs: scan.timestampScaleNs });
    } else if (child.id === mkvIdTracks) {
      takeTracks(scan, child);
      logExtractor('mkv-tracks-parsed', describeMkvTracks(scan.tracks));
    } else if (child.id === mkvIdCluster && scan.tracks.length > 0) {
      clusterCount += 1;
      parseMkvCluster(scan.bytes, child, scan);
    }
  }
  logExtractor('mkv-clusters-scanned', { clusterCount, source });
}

function recoverSegment(scan: Scan) {
  logExtractor('mkv-no-segment', { bytesLength: scan.bytes.length });
  for (const segment of findEbmlElementRanges(scan.bytes, mkvIdSegment, maxRecoveredSegments)) {
    const { dataStart, dataEnd, elementStart } = segment;
    logExtractor('mkv-segment-recovered', { dataStart, dataEnd, elementStart });
    scanSegment(scan, segment, 'recovered-segment');
    // Later matches are skipped once there is a cue. Until then, tracks and scale found in one
    // match stay in `scan` for the next.
    if (countMkvCues(scan.cuesByTrack) > 0) return;
  }
}

function recoverTracks(scan: Scan) {
  for (const element of recoverMkvTracksElements(scan.bytes)) {
    takeTracks(scan, element);
    // A match may hold no subtitle tracks, or not be a real element at all, so the search goes on
    // to the next one.
    if (scan.tracks.length === 0) continue;
    logExtractor('mkv-tracks-recovered', {
      elementStart: element.elementStart,
      ...describeMkvTracks(scan.tracks),
    });
    return;
  }
}

function recoverClusters(scan: Scan) {
  const clusters = findEbmlElementRanges(scan.bytes, mkvIdCluster, maxRecoveredClusters);
  for (const [index, { dataStart, dataEnd }] of clusters.entries()) {
    // A damaged cluster can seem to include the next one. It is cut where the next one begins, so that no cue
    // is added twice.
    const nextStart = clusters[index + 1]?.elementStart ?? dataEnd;
    // If a cluster claims to end at 9,000 but the next begins at 5,000, it is parsed up to 5,000.
    // The last cluster keeps its own end.
    parseMkvCluster(scan.bytes, { dataStart, dataEnd: Math.min(dataEnd, nextStart) }, scan);
  }
  logExtractor('mkv-clusters-recovered', {
    clusterCount: clusters.length,
    totalCues: countMkvCues(scan.cuesByTrack),
  });
}

function logMkvSubtitleResult(results: readonly ContainerSubtitleContent[], { tracks, cuesByTrack }: Scan) {
  // Goes through the tracks and not the results, so a track without cues is logged too, with a
  // count of 0.
  const perTrack = tracks.map(({ index, language, codec }) => {
    const cues = results.find(({ trackIndex }) => trackIndex === index)?.cues ?? [];
    const firstCueMs = cues[0] ? Math.round(cues[0].startMs) : null;
    return { trackNumber: index, language, codec, cueCount: cues.length, firstCueMs };
  });
  logExtractor('mkv-result', { trackCount: results.length, totalCues: countMkvCues(cuesByTrack), perTrack });
}

/**
 * Finds all cues in `bytes`, the first part of a file. If the file's structure is damaged, the function
 * searches `bytes` for the ids of the elements that it needs.
 */
export function extractMkvSubtitles(bytes: Uint8Array, complete: boolean) {
  const scan: Scan = { bytes, timestampScaleNs: defaultTimestampScaleNs, tracks: [], cuesByTrack: new Map() };
  const segments = findEbmlChildren(bytes, wholeOf(bytes), mkvIdSegment);
  for (const { dataStart, dataEnd } of segments) {
    logExtractor('mkv-segment-found', { dataStart, dataEnd, size: dataEnd - dataStart });
    scanSegment(scan, { dataStart, dataEnd }, 'top-level');
  }
  if (segments.length === 0) recoverSegment(scan);
  // Has to come after the segment recovery, which may have found the tracks already.
  if (scan.tracks.length === 0) recoverTracks(scan);
  if (scan.tracks.length === 0) {
    logExtractor('mkv-no-subtitle-tracks');
    return [];
  }
  // Also helps with an intact file whose tracks come after its clusters: the first pass skipped
  // those clusters, and now they can be read. The test for zero cues keeps clusters that already
  // gave cues from being added again.
  if (countMkvCues(scan.cuesByTrack) === 0) recoverClusters(scan);
  const results = buildMkvSubtitleResults(scan.cuesByTrack, complete);
  logMkvSubtitleResult(results, scan);
  return results;
}
