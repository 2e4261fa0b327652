/*
 * Gets subtitle cues from a Matroska file, trying the cheapest source first. The bytes already in
 * hand are scanned, then the file's index is followed, and if neither gives a cue, a loop requests
 * more of the file's beginning and scans it again. The loop hands a growing, gapless run of bytes
 * from one round to the next. It ends at the first cue, at the end of the file, at the byte
 * budget, or when a reply brings nothing new.
 */
import { concatBytes } from '../bytes';
import type { ContainerSubtitleContent, ExtractionOptions } from '../contracts';
import { fetchRange, isSubtitleRangeComplete } from '../fetchRange';
import { logExtractor } from '../log';
import { formatRange, type RangeFetchResult } from '../rangeRequest';
import { attachExtractionStats, subtitleForegroundBudgetBytes } from '../results';
import { extractMkvSubtitlesFromIndex } from './indexedExtraction';
import { extractMkvSubtitles } from './scan';

const subtitleProgressiveOverlapBytes = 256 * 1024;

/**
 * The part of a file that has been read so far, from its first byte on, and the HTTP status of the last
 * answer.
 */
type Beginning = Pick<RangeFetchResult, 'bytes' | 'contentLength' | 'status'>;

const isComplete = ({ bytes, contentLength }: Beginning) =>
  isSubtitleRangeComplete(bytes.length, contentLength);

const describeProgress = (read: Beginning) => ({
  bytesScanned: read.bytes.length,
  contentLength: read.contentLength,
  complete: isComplete(read),
  foregroundBudgetBytes: subtitleForegroundBudgetBytes,
});

const withStats = (results: ContainerSubtitleContent[], read: Beginning) =>
  attachExtractionStats(results, { bytesScanned: read.bytes.length, complete: isComplete(read) });

/**
 * The order matters: a file that is complete and also reaches the budget is reported as complete.
 * Null means that neither end has been reached.
 */
function resolveEndReason(read: Beginning) {
  if (isComplete(read)) return 'file-complete-no-cues';
  return read.bytes.length >= subtitleForegroundBudgetBytes ? 'foreground-budget-exhausted' : null;
}

/**
 * A server that answered 206 can serve ranges. With another status, a known length is enough to
 * try once more.
 */
const canReadOn = (read: Beginning) =>
  !resolveEndReason(read) && (read.status === 206 || read.contentLength !== null);

const resolveMkvProgressiveStopReason = (head: RangeFetchResult) =>
  resolveEndReason(head) ?? (head.rangeIgnored ? 'range-ignored-no-content-range' : 'range-not-resumable');

/** Reads more of the file's beginning. Null when the server sends nothing more. */
async function readOn(url: string, read: Beginning, signal?: AbortSignal): Promise<Beginning | null> {
  const bytesScanned = read.bytes.length;
  const nextStart = Math.max(0, bytesScanned - subtitleProgressiveOverlapBytes);
  const nextEndExclusive = Math.min(
    subtitleForegroundBudgetBytes,
    read.contentLength ?? Number.POSITIVE_INFINITY,
  );
  const about = { nextStart, nextEndExclusive, bytesScanned };
  const reply = await fetchRange(url, formatRange(nextStart, nextEndExclusive - nextStart), signal);
  if (!reply) {
    if (signal?.aborted) logExtractor('mkv-progressive-aborted', describeProgress(read));
    else logExtractor('mkv-progressive-next-fetch-empty', { ...about, contentLength: read.contentLength });
    return null;
  }

  // Counts the bytes at the front of the reply that are held already. With 1,000,000 bytes held,
  // the request starts at 1,000,000 - 262,144 = 737,856, so a reply from there gives 262,144. A
  // reply that starts at byte 0 gives 1,000,000.
  const appendOffset = bytesScanned - (reply.contentStart ?? nextStart);
  const nextByteLength = reply.bytes.length;
  // A negative offset would leave a gap between the two parts, and an offset at or past the
  // reply's end means no new byte. So each round that succeeds adds at least one byte, and the
  // caller's loop must end.
  if (appendOffset < 0 || appendOffset >= nextByteLength) {
    logExtractor('mkv-progressive-next-fetch-overlap-only', { ...about, nextByteLength, appendOffset });
    return null;
  }
  const longer = {
    bytes: concatBytes([read.bytes, reply.bytes.subarray(appendOffset)]),
    contentLength: reply.contentLength ?? read.contentLength,
    status: reply.status,
  };
  logExtractor('mkv-progressive-chunk', {
    ...describeProgress(longer),
    lastFetchStatus: reply.status,
    lastFetchRange: reply.range,
    lastFetchRangeIgnored: reply.rangeIgnored,
  });
  return longer;
}

/**
 * Some servers send fewer bytes than requested. This function requests the missing ones, and looks for
 * subtitles again.
 */
async function extractFromLongerHead(url: string, head: RangeFetchResult, signal?: AbortSignal) {
  // This only logs. The loop below tests the same condition, so it is skipped and the empty result
  // is returned.
  if (!canReadOn(head)) {
    logExtractor('mkv-progressive-not-continuing', {
      ...describeProgress(head),
      firstFetchStatus: head.status,
      firstFetchRange: head.range,
      firstFetchRangeIgnored: head.rangeIgnored,
      reason: resolveMkvProgressiveStopReason(head),
    });
  }
  let read: Beginning = head;
  while (canReadOn(read)) {
    const longer = await readOn(url, read, signal);
    if (!longer) break;
    read = longer;
    // The scan starts again at the first byte, because an element cut off at the old end may be
    // whole now.
    const results = extractMkvSubtitles(read.bytes, isComplete(read));
    if (results.length > 0) return withStats(results, read);
  }
  const reason = resolveEndReason(read) ?? 'no-more-ranges-or-cues';
  logExtractor('mkv-progressive-exhausted', { ...describeProgress(read), reason });
  return withStats([], read);
}

/**
 * Looks for cues in `head`, the first part of the file. If `head` has none, follows the file's index, and at
 * last reads more of the file's beginning.
 */
export async function extractMkvSubtitlesProgressively(
  url: string,
  head: RangeFetchResult,
  options: ExtractionOptions,
) {
  if (options.signal?.aborted) return withStats([], head);
  const inHead = extractMkvSubtitles(head.bytes, isComplete(head));
  if (inHead.length > 0) return withStats(inHead, head);
  const indexed = await extractMkvSubtitlesFromIndex(url, head, options);
  // Null and an empty array both lead on to the longer head.
  return indexed?.length ? indexed : extractFromLongerHead(url, head, options.signal);
}
