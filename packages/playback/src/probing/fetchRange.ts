import { logExtractor, type ProbeLog } from './log';
import { formatRange, parseContentLength, type RangeReply, requestRange } from './rangeRequest';

/** How much of a file's beginning, or of its end, is read to learn what is in it. */
export const subtitleProbeRangeBytes = 1024 * 1024;
export const headRange = formatRange(0, subtitleProbeRangeBytes);
export const tailRange = `bytes=-${subtitleProbeRangeBytes}`;

/**
 * A server that ignores ranges sends the whole file. Without this limit, a long film would fill the memory.
 */
const maxBytes = 64 * 1024 * 1024;
const subtitleRangeFetchTimeoutMs = 6000;

/** Makes a function that reads a range without the browser's cache. The result is null after a failure. */
export const createRangeReader =
  (log: ProbeLog, timeoutMs: number) => async (url: string, range: string, signal?: AbortSignal) => {
    function accepts(reply: RangeReply) {
      const isTooLong = (parseContentLength(reply.responseContentLength) ?? 0) > maxBytes;
      if (!reply.ok) log('range-fetch-failed', { url, ...reply });
      else if (isTooLong) log('range-fetch-aborted', { url, ...reply, reason: 'oversized-response' });
      return reply.ok && !isTooLong;
    }

    const result = await requestRange({
      url,
      range,
      signal,
      cache: 'no-store',
      timeoutMs,
      maxBytes,
      log,
      accepts,
      onByteLimitExceeded() {
        throw new Error('response-body-byte-limit-exceeded');
      },
    });
    if (!result) return null;
    const { status, contentRange, bytes } = result;
    if (bytes.length === 0) {
      log('range-fetch-empty', { url, range, status, contentRange });
      return null;
    }
    log('range-fetch-bytes', { url, range, status, byteLength: bytes.length, contentRange });
    return result;
  };

export const fetchRange = createRangeReader(logExtractor, subtitleRangeFetchTimeoutMs);

export const isSubtitleRangeComplete = (bytesLoaded: number, contentLength: number | null) =>
  contentLength !== null && bytesLoaded >= contentLength;
