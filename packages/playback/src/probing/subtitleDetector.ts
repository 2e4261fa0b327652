/*
 * Finds the subtitle tracks that a remote video declares from small ranges of its bytes. The head
 * is fetched first and decides the path: Matroska goes to the EBML functions, a head with a `moov`
 * box or other signs of MP4 goes to the MP4 parser, and everything else ends in an empty list.
 * Only an MP4 file without `moov` in its head causes a second request, for the tail. Tracks from
 * both containers pass through the same mapping, which settles their index.
 */
import { wholeOf } from './bytes';
import type { DetectedSubtitleTrack } from './contracts';
import { createRangeReader, headRange, subtitleProbeRangeBytes, tailRange } from './fetchRange';
import { logSubtitleDetector } from './log';
import { findEbmlChildren, iterateEbmlElements, looksLikeMkv } from './mkv/ebml';
import { mkvIdSegment, mkvIdTracks } from './mkv/ids';
import { parseMkvSubtitleEntries, recoverMkvTracksElements } from './mkv/tracks';
import { containsMp4BoxType, findMp4BoxStart, looksLikeMp4 } from './mp4/boxes';
import { parseMp4SubtitleTracks } from './mp4/tracks';
import { listCodecs } from './trackTypes';

const subtitleDetectorFetchTimeoutMs = 8000;
const fetchRange = createRangeReader(logSubtitleDetector, subtitleDetectorFetchTimeoutMs);

/**
 * An index of 0 is replaced by the track's place in the list, counted from 1: a third track with
 * index 0 gets 3.
 */
const toDetectedTrack = ({ index, language, label, codec }: DetectedSubtitleTrack, position: number) => ({
  index: index || position + 1,
  language,
  label,
  codec,
});

/** Returns the subtitle tracks in `bytes`, the first part of a Matroska file, even if it is damaged. */
function parseMkvSubtitleTracks(bytes: Uint8Array) {
  const topLevel = [...iterateEbmlElements(bytes, wholeOf(bytes))];
  const walked = topLevel.flatMap((element) => {
    if (element.id === mkvIdSegment) return findEbmlChildren(bytes, element, mkvIdTracks);
    return element.id === mkvIdTracks ? [element] : [];
  });
  const listed = walked.flatMap((element) => parseMkvSubtitleEntries(bytes, element));
  // Recovery runs only when the normal walk gave no subtitle entry. The first recovered element
  // that yields entries is used, and if none does, the result stays empty.
  const recovered = listed.length > 0 ? [] : recoverMkvTracksElements(bytes);
  const found = recovered
    .map((element) => parseMkvSubtitleEntries(bytes, element))
    .find(({ length }) => length > 0);
  return {
    tracks: (found ?? listed).map(toDetectedTrack),
    sawSegment: topLevel.some(({ id }) => id === mkvIdSegment),
    sawTracks: walked.length + recovered.length > 0,
  };
}

function giveUp(message: string, url: string) {
  logSubtitleDetector(message, { url });
  return [];
}

function detectInMkv(url: string, head: Uint8Array) {
  const { tracks, sawSegment, sawTracks } = parseMkvSubtitleTracks(head);
  if (!sawSegment) logSubtitleDetector('mkv-no-segment', { url });
  else if (!sawTracks) logSubtitleDetector('mkv-no-tracks', { url });
  const codecs = listCodecs(tracks);
  logSubtitleDetector('mkv-tracks-found', { url, trackCount: tracks.length, codecs, tracks });
  return tracks;
}

async function detectInMp4Tail(url: string) {
  const tail = await fetchRange(url, tailRange);
  if (!tail) return giveUp('mp4-tail-fetch-empty', url);
  // The tail can begin in the middle of a box, so it can't be parsed from byte 0 like the head. A
  // start of 0 is still valid, which is why the next check compares with null.
  const start = findMp4BoxStart(tail.bytes, 'moov');
  if (start === null) return giveUp('mp4-tail-no-moov', url);
  const tracks = parseMp4SubtitleTracks(tail.bytes, start).map(toDetectedTrack);
  logSubtitleDetector('mp4-tail-result', { url, trackCount: tracks.length });
  return tracks;
}

/**
 * Returns the subtitle tracks that a Matroska, WebM or MP4 file declares, after at most two requests. Never
 * rejects.
 */
export async function detectContainerSubtitleTracks(address: string): Promise<DetectedSubtitleTrack[]> {
  const url = address.trim();
  if (!url) {
    logSubtitleDetector('skip', { reason: 'empty-url' });
    return [];
  }
  logSubtitleDetector('start', { url, rangeBytes: subtitleProbeRangeBytes });
  const head = (await fetchRange(url, headRange))?.bytes;
  if (!head) return giveUp('head-fetch-empty', url);
  if (looksLikeMkv(head)) return detectInMkv(url, head);

  const hasMoov = containsMp4BoxType(head, 'moov');
  if (!hasMoov && !looksLikeMp4(head)) return giveUp('container-unsupported', url);
  const tracks = parseMp4SubtitleTracks(head, 0).map(toDetectedTrack);
  logSubtitleDetector('mp4-head-result', { url, trackCount: tracks.length, hasMoov });
  // When the head contains `moov`, its result is final, even if the list is empty.
  return hasMoov ? tracks : detectInMp4Tail(url);
}
