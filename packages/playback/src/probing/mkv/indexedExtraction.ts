/*
 * Uses a Matroska file's own index to fetch a few small pieces that hold subtitles, instead of
 * reading the file from front to back. The head of the file leads to the tracks and the cue
 * positions, which are fetched separately if the head lacks them. The positions are then sorted by
 * closeness to the preferred time and read as single blocks, or as whole clusters if the blocks
 * gave no cue. Both ways of reading add to one shared map of cues by track, from which the results
 * are built at the end.
 */
import { type DataRange, wholeOf } from '../bytes';
import type { ContainerSubtitles, ExtractionOptions } from '../contracts';
import { isSubtitleRangeComplete } from '../fetchRange';
import { logExtractor } from '../log';
import type { RangeFetchResult } from '../rangeRequest';
import { attachExtractionStats } from '../results';
import {
  appendMkvBlockFrameCues,
  buildMkvSubtitleResults,
  countMkvCues,
  createMkvCuesByTrack,
  defaultTimestampScaleNs,
  doAllSubtitleTracksHaveCues,
  type MkvCueTarget,
  parseMkvCluster,
  parseMkvTimestampScale,
} from './blocks';
import {
  type MkvCuePosition,
  type MkvSeekEntry,
  normalizePreferredTimeMs,
  parseMkvCueTrackPositions,
  parseMkvSeekEntries,
  selectMkvCueBlockPositions,
  selectMkvCueClusterPositions,
  sortMkvCuePositionsByPreference,
  subtitleIndexedMaxClusterFetches,
  subtitleIndexedMaxCueBlockFetches,
} from './cueIndex';
import { findEbmlChildren, findEbmlElementRanges } from './ebml';
import { mkvIdCluster, mkvIdCues, mkvIdSeekHead, mkvIdSegment, mkvIdSegmentInfo, mkvIdTracks } from './ids';
import { createRemoteSegment, type RemoteSegment, subtitleIndexedCueBlockFetchBytes } from './remoteSegment';
import { describeMkvTracks, parseMkvSubtitleTracks } from './tracks';

const subtitleIndexedTracksFetchBytes = 1024 * 1024;
const subtitleIndexedCuesFetchBytes = 4 * 1024 * 1024;
const subtitleIndexedClusterFetchBytes = 512 * 1024;

/**
 * What the first bytes of the file reveal. `seekEntries` is never empty here, and `findChildren`
 * looks only in `bytes`, so its ranges must not be used with bytes fetched later.
 */
interface Head {
  readonly bytes: Uint8Array;
  readonly remote: RemoteSegment;
  readonly seekEntries: readonly MkvSeekEntry[];
  findChildren(id: number): DataRange[];
}

/**
 * Also serves as the target for the block and cluster parsers, which add the cues they find to
 * `cuesByTrack`. That map is the state shared by both reading steps.
 */
interface Search extends MkvCueTarget, Pick<ExtractionOptions, 'signal'> {
  readonly remote: RemoteSegment;
  /** The positions of the subtitles in the file. Those nearest to `preferredTimeMs` come first. */
  readonly positions: readonly MkvCuePosition[];
  readonly preferredTimeMs: number | null;
}

/**
 * If no segment is found at the top level, the first place where its id turns up is taken instead.
 */
const findMkvSegmentRange = (bytes: Uint8Array) =>
  findEbmlChildren(bytes, wholeOf(bytes), mkvIdSegment)[0] ??
  findEbmlElementRanges(bytes, mkvIdSegment, 1)[0];

function openHead(url: string, bytes: Uint8Array, signal?: AbortSignal): Head | null {
  const segment = findMkvSegmentRange(bytes);
  if (!segment) return null;
  const findChildren = (id: number) => findEbmlChildren(bytes, segment, id);
  const seekEntries = findChildren(mkvIdSeekHead).flatMap((seekHead) => parseMkvSeekEntries(bytes, seekHead));
  if (seekEntries.length === 0) return null;
  logExtractor('mkv-seekhead-found', {
    seekEntryCount: seekEntries.length,
    entries: seekEntries.map(({ targetId, position }) => ({
      targetId: `0x${targetId.toString(16)}`,
      position,
    })),
  });
  // Positions in the index count from the start of the segment's data, not of the file. With
  // `dataStart` at 52, position 4,000 means byte 4,052.
  return { bytes, seekEntries, findChildren, remote: createRemoteSegment(url, segment.dataStart, signal) };
}

/**
 * Null means either that the index doesn't name the element or that it could not be read at the
 * named place.
 */
async function fetchSought({ seekEntries, remote }: Head, id: number, maxBytes: number) {
  const entry = seekEntries.find(({ targetId }) => targetId === id);
  return entry ? remote.fetchElement(id, entry.position, maxBytes) : null;
}

/**
 * Makes a request only when the head holds no subtitle tracks. An empty array makes the caller
 * give up on the index.
 */
async function findTracks(head: Head) {
  const inHead = head.findChildren(mkvIdTracks).at(-1);
  const headTracks = inHead ? parseMkvSubtitleTracks(head.bytes, inHead) : [];
  if (headTracks.length > 0) return headTracks;
  const element = await fetchSought(head, mkvIdTracks, subtitleIndexedTracksFetchBytes);
  if (!element) return [];
  const tracks = parseMkvSubtitleTracks(element.bytes, element);
  logExtractor('mkv-indexed-tracks-found', describeMkvTracks(tracks));
  return tracks;
}

async function findCuePositions(head: Head) {
  const inHead = head.findChildren(mkvIdCues).flatMap((cues) => parseMkvCueTrackPositions(head.bytes, cues));
  if (inHead.length > 0) return inHead;
  const element = await fetchSought(head, mkvIdCues, subtitleIndexedCuesFetchBytes);
  // The element's range belongs to `element.bytes`, so it has to be parsed with those bytes and
  // not with the head's.
  return element ? parseMkvCueTrackPositions(element.bytes, element) : [];
}

/**
 * Calls `read` for one place after the other, until every track has a cue. Returns how many places could be
 * read.
 */
async function readUntilEveryTrackHasCues<Place>(
  { cuesByTrack, signal }: Search,
  [phase, countName]: readonly [phase: string, countName: string],
  places: readonly Place[],
  read: (place: Place) => Promise<boolean>,
) {
  let count = 0;
  const describe = () => ({ [countName]: count, totalCues: countMkvCues(cuesByTrack) });
  for (const place of places) {
    // Checked before each read, so an abort prevents the next request, while cues found so far
    // stay in the map.
    if (signal?.aborted) {
      logExtractor(`${phase}-aborted`, describe());
      break;
    }
    // Counts places that could be read, even if they gave no cue. A failed read doesn't end the
    // loop.
    if (await read(place)) count += 1;
    if (doAllSubtitleTracksHaveCues(cuesByTrack)) break;
  }
  const resultTrackCount = [...cuesByTrack.values()].filter(({ cues }) => cues.length > 0).length;
  logExtractor(`${phase}-result`, { ...describe(), resultTrackCount });
  return count;
}

async function readCueBlocks(search: Search) {
  const blocks = selectMkvCueBlockPositions(search.positions, [...search.cuesByTrack.keys()]);
  // With nothing to read, the cue count stays at zero, and so the caller turns to the clusters.
  if (blocks.length === 0) return;
  logExtractor('mkv-cue-blocks-fetch-start', {
    requestedCueBlockCount: blocks.length,
    maxCueBlockFetches: subtitleIndexedMaxCueBlockFetches,
    cueBlockFetchBytes: subtitleIndexedCueBlockFetchBytes,
    preferredTimeMs: search.preferredTimeMs,
  });
  await readUntilEveryTrackHasCues(
    search,
    ['mkv-cue-blocks', 'fetchedCueBlockCount'],
    blocks,
    async (position) => {
      const block = await search.remote.fetchMkvCueElementAtPosition(position);
      // The time in the block is relative to its cluster, which hasn't been read. So the index gives the
      // time.
      if (block) appendMkvBlockFrameCues(block.bytes, block, search, () => position.cueTime);
      return block !== null;
    },
  );
}

/**
 * Costs more per request than reading blocks, up to 512 KiB instead of 128 KiB. In return the
 * cluster brings its own time, so the index's time isn't needed.
 */
function readCueClusters(search: Search) {
  const clusters = selectMkvCueClusterPositions(search.positions);
  logExtractor('mkv-cue-clusters-fetch-start', {
    requestedClusterCount: clusters.length,
    maxClusterFetches: subtitleIndexedMaxClusterFetches,
    clusterFetchBytes: subtitleIndexedClusterFetchBytes,
    preferredTimeMs: search.preferredTimeMs,
  });
  return readUntilEveryTrackHasCues(
    search,
    ['mkv-cue-clusters', 'fetchedClusterCount'],
    clusters,
    async (position) => {
      const cluster = await search.remote.fetchElement(
        mkvIdCluster,
        position,
        subtitleIndexedClusterFetchBytes,
      );
      if (cluster) parseMkvCluster(cluster.bytes, cluster, search);
      return cluster !== null;
    },
  );
}

/**
 * Finds a few cues near the preferred time with the help of the file's index. Returns null if the file has no
 * index, or if the index lists no subtitles.
 */
export async function extractMkvSubtitlesFromIndex(
  url: string,
  { bytes, contentLength }: RangeFetchResult,
  options: ExtractionOptions,
): Promise<ContainerSubtitles | null> {
  const { signal } = options;
  const head = openHead(url, bytes, signal);
  if (!head) return null;
  const cuesByTrack = createMkvCuesByTrack(await findTracks(head));
  if (cuesByTrack.size === 0) return null;

  const allPositions = await findCuePositions(head);
  // An index can also list other tracks, such as video. Their positions would waste requests on
  // blocks without subtitles.
  const subtitlePositions = allPositions.filter(({ trackNumber }) => cuesByTrack.has(trackNumber));
  logExtractor('mkv-cues-found', {
    cuePositionCount: allPositions.length,
    subtitleCuePositionCount: subtitlePositions.length,
    subtitleTrackNumbers: [...cuesByTrack.keys()],
  });
  // Up to here null says that the index is of no use. From here on an array is returned, which
  // tells the caller that the index was followed.
  if (subtitlePositions.length === 0) return null;

  const info = head.findChildren(mkvIdSegmentInfo).at(-1);
  // The scale has to be known before sorting, because cue times are in ticks and the preferred
  // time is in milliseconds. With 1,000,000 ns per tick, cue time 90,000 is 90 seconds.
  const timestampScaleNs = (info && parseMkvTimestampScale(bytes, info)) ?? defaultTimestampScaleNs;
  const preferredTimeMs = normalizePreferredTimeMs(options.preferredTimeMs);
  const positions = sortMkvCuePositionsByPreference(subtitlePositions, timestampScaleNs, preferredTimeMs);
  const search = { remote: head.remote, cuesByTrack, timestampScaleNs, positions, preferredTimeMs, signal };
  await readCueBlocks(search);
  // A single cue on one track is enough to skip the clusters. With cues for one of three tracks,
  // the other two stay empty.
  const isOver = signal?.aborted || countMkvCues(cuesByTrack) > 0;
  const fetchedClusterCount = isOver ? 0 : await readCueClusters(search);
  // The cues are a selection near one time, so they are marked as incomplete even if the head
  // covers the whole file. `bytesScanned` counts the head alone, without the pieces fetched
  // through the index.
  return attachExtractionStats(buildMkvSubtitleResults(cuesByTrack, false), {
    bytesScanned: bytes.length,
    complete: isSubtitleRangeComplete(bytes.length, contentLength),
    usedCueIndex: true,
    fetchedClusterCount,
  });
}
