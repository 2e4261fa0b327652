import { logMediaInfoProbe } from '../log';
import {
  formatRange,
  parseContentLength,
  type RangeFetchResult,
  type RangeReply,
  requestRange,
} from '../rangeRequest';

export interface RandomAccessBudget {
  /** True if more than the first part of the file may be read. */
  readonly randomAccess: boolean;
  readonly maxRandomAccessBytes: number;
  readonly maxRandomAccessRequests: number;
}

const mediaInfoProbeFetchTimeoutMs = 10_000;
/**
 * The first part of the file is already in memory. A damaged file can make MediaInfo read it again without
 * end, and `maxRandomAccessRequests` doesn't stop this, because it needs no request.
 */
const maxHeadReads = 1000;
/** When MediaInfo gets no bytes, it stops reading and reports what it has found so far. */
const noBytes = new Uint8Array();

function resolveMediaInfoRangeAbortReason(
  { rangeIgnored, responseContentLength }: RangeReply,
  requested: number,
) {
  const announced = parseContentLength(responseContentLength);
  if (announced === null) return rangeIgnored ? 'range-ignored-unknown-length' : null;
  if (announced <= requested) return null;
  return rangeIgnored ? 'range-ignored-oversized-response' : 'range-response-oversized-content-length';
}

/** Returns null if the request fails, or if the server sends more bytes than requested. */
export const fetchMediaInfoRange = (url: string, start: number, requestedByteLength: number) =>
  requestRange({
    url,
    range: formatRange(start, requestedByteLength),
    cache: 'default',
    timeoutMs: mediaInfoProbeFetchTimeoutMs,
    maxBytes: requestedByteLength,
    log: logMediaInfoProbe,
    accepts(reply) {
      if (!reply.ok) throw new Error(`Failed to fetch media chunk: ${reply.status}`);
      const reason = resolveMediaInfoRangeAbortReason(reply, requestedByteLength);
      if (reason) logMediaInfoProbe('range-fetch-aborted', { url, ...reply, reason, requestedByteLength });
      return !reason;
    },
    onByteLimitExceeded(receivedByteLength, { range, rangeIgnored }) {
      logMediaInfoProbe('range-fetch-aborted', {
        url,
        range,
        reason: 'response-body-byte-limit-exceeded',
        requestedByteLength,
        receivedByteLength,
        rangeIgnored,
      });
      throw new Error('MediaInfo range response exceeded requested byte limit');
    },
  });

/**
 * `readChunk` returns the bytes that MediaInfo asks for. Those that `head` doesn't contain are requested from
 * the server, as long as `budget` allows it.
 */
export function createChunkReader(url: string, head: RangeFetchResult, budget: RandomAccessBudget) {
  const spent = { randomAccessRequestCount: 0, randomAccessBytesFetched: 0 };
  let headReadCount = 0;

  async function fetchChunk(size: number, offset: number) {
    if (!budget.randomAccess) {
      logMediaInfoProbe('random-access-skipped', { url, reason: 'disabled', offset, size });
      return noBytes;
    }
    const bytesLeft = budget.maxRandomAccessBytes - spent.randomAccessBytesFetched;
    if (bytesLeft <= 0 || spent.randomAccessRequestCount >= budget.maxRandomAccessRequests) {
      logMediaInfoProbe('random-access-budget-exhausted', { url, ...spent, ...budget });
      return noBytes;
    }
    spent.randomAccessRequestCount += 1;
    const reply = await fetchMediaInfoRange(url, offset, Math.max(1, Math.min(size, bytesLeft)));
    if (!reply) return noBytes;
    spent.randomAccessBytesFetched += reply.bytes.length;
    const at = Math.max(0, offset - (reply.contentStart ?? offset));
    return reply.bytes.subarray(at, at + size);
  }

  function readChunk(size: number, offset: number) {
    const at = offset - (head.contentStart ?? 0);
    if (at < 0 || at + size > head.bytes.length) return fetchChunk(size, offset);
    headReadCount += 1;
    return headReadCount > maxHeadReads ? noBytes : head.bytes.subarray(at, at + size);
  }

  return { readChunk, spent };
}
