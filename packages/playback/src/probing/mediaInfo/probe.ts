import mediaInfoFactory, { type ReadChunkFunc, type Track } from 'mediainfo.js';
import type { MediaMetadataTrack } from '../contracts';
import { describeProbeFailure, logMediaInfoProbe } from '../log';
import { formatRange, parseContentLength, type RangeFetchResult } from '../rangeRequest';
import { countTracksByType, listCodecs } from '../trackTypes';
import { createChunkReader, fetchMediaInfoRange, type RandomAccessBudget } from './chunkReader';
import { mediaInfoWasmUrl } from './wasmUrl';

const headBytes = 1024 * 1024 + 1;
const mediaInfoProbeRangeHeader = formatRange(0, headBytes);
const mediaInfoProbeMaxRandomAccessBytes = 8 * 1024 * 1024;
const mediaInfoProbeMaxRandomAccessRequests = 32;

async function analyse(fileSize: number, readChunk: ReadChunkFunc) {
  const analyser = await mediaInfoFactory({
    format: 'object',
    locateFile: (name) => (name.endsWith('.wasm') ? mediaInfoWasmUrl : name),
  });
  try {
    return (await analyser.analyzeData(fileSize, readChunk)).media?.track;
  } finally {
    analyser.close();
  }
}

// MediaInfo returns an object instead of a string if a text in the file is damaged.
const readText = (value: unknown) => (typeof value === 'string' && value) || null;

const toMetadataTracks = (report: readonly Track[]) =>
  report
    .filter((track) => track['@type'] === 'Video' || track['@type'] === 'Audio' || track['@type'] === 'Text')
    .map(
      (track, position): MediaMetadataTrack => ({
        type: track['@type'],
        index: Number.parseInt(track.ID ?? '', 10) || position,
        language: readText(track.Language),
        title: readText(track.Title) ?? readText(Reflect.get(track, 'Description')),
        codec: readText(track.Format),
      }),
    );

async function listTracks(url: string, head: RangeFetchResult, budget: RandomAccessBudget) {
  const { randomAccess } = budget;
  const statedSize = head.contentLength ?? parseContentLength(head.responseContentLength);
  const fileSize = (randomAccess && statedSize) || head.bytes.length;
  const { readChunk, spent } = createChunkReader(url, head, budget);
  const report = await analyse(fileSize, readChunk);
  if (!report) {
    logMediaInfoProbe('result-empty', { url, reason: 'missing-media-track' });
    return [];
  }
  const tracks = toMetadataTracks(report);
  logMediaInfoProbe('random-access-result', {
    url,
    fileSize,
    initialByteLength: head.bytes.length,
    initialContentRange: head.contentRange,
    rangeIgnored: head.rangeIgnored,
  });
  logMediaInfoProbe('result', {
    url,
    ...countTracksByType(tracks),
    randomAccess,
    ...spent,
    fileSize,
    codecs: listCodecs(tracks),
  });
  return tracks;
}

/** Returns the video, audio and text tracks of a file in any format that MediaInfo knows. Never rejects. */
export async function extractMediaMetadata(
  url: string,
  {
    randomAccess = true,
    maxRandomAccessBytes = mediaInfoProbeMaxRandomAccessBytes,
    maxRandomAccessRequests = mediaInfoProbeMaxRandomAccessRequests,
  }: Partial<RandomAccessBudget> = {},
): Promise<MediaMetadataTrack[]> {
  const about = { url, range: mediaInfoProbeRangeHeader };
  logMediaInfoProbe('start', { ...about, randomAccess });
  try {
    const head = await fetchMediaInfoRange(url, 0, headBytes);
    if (!head) return [];
    logMediaInfoProbe('range-bytes', { ...about, byteLength: head.bytes.length });
    return await listTracks(url, head, { randomAccess, maxRandomAccessBytes, maxRandomAccessRequests });
  } catch (error) {
    logMediaInfoProbe('error', { url, ...describeProbeFailure(error) });
    return [];
  }
}
