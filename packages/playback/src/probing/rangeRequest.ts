import { concatBytes } from './bytes';
import { describeProbeFailure, type ProbeLog } from './log';

/** What the headers of an answer say. */
export interface RangeReply {
  readonly range: string;
  readonly status: number;
  readonly ok: boolean;
  readonly contentRange: string | null;
  readonly acceptRanges: string | null;
  readonly responseContentLength: string | null;
  /** True if the server has ignored the range and sends the whole file. */
  readonly rangeIgnored: boolean;
}

export interface RangeFetchResult extends RangeReply {
  readonly bytes: Uint8Array;
  /** The position in the file at which `bytes` begin. Null if the answer doesn't tell it. */
  readonly contentStart: number | null;
  /** The length of the whole file, if the answer tells it. */
  readonly contentLength: number | null;
}

interface RangeRequest {
  readonly url: string;
  readonly range: string;
  readonly signal?: AbortSignal;
  readonly cache: RequestCache;
  /** How long to wait for the headers, and then the same time again for the body. */
  readonly timeoutMs: number;
  readonly maxBytes: number;
  readonly log: ProbeLog;
  /** Returns whether the body should be read. If not, this function logs or throws the reason. */
  accepts(reply: RangeReply): boolean;
  /** Called when the body is longer than `maxBytes`. Throws the error that ends the read. */
  onByteLimitExceeded(receivedByteLength: number, reply: RangeReply): never;
}

/** Returns the value of the `Range` header that asks for `length` bytes from `start` on. */
export const formatRange = (start: number, length: number) => `bytes=${start}-${start + length - 1}`;

function parseContentRangeStart(value: string | null) {
  const [, first] = /^bytes\s+(\d+)-\d+\/(?:\d+|\*)$/i.exec(value?.trim() ?? '') ?? [];
  return first ? Number(first) : null;
}

const parseContentRangeLength = (value: string | null) =>
  Number(/\/(\d+)\s*$/.exec(value ?? '')?.[1]) || null;

export function parseContentLength(value: string | null) {
  const length = Number.parseInt(value ?? '', 10);
  return length > 0 ? length : null;
}

function readReply({ status, ok, headers }: Response, range: string): RangeReply {
  const contentRange = headers.get('content-range');
  return {
    range,
    status,
    ok,
    contentRange,
    acceptRanges: headers.get('accept-ranges'),
    responseContentLength: headers.get('content-length'),
    rangeIgnored: status === 200 && !contentRange,
  };
}

async function readBody({ body }: Response, reply: RangeReply, request: RangeRequest) {
  const reader = body?.getReader();
  const pieces: Uint8Array[] = [];
  let receivedByteLength = 0;
  for (;;) {
    const piece = (await reader?.read())?.value;
    if (!piece) return concatBytes(pieces);
    receivedByteLength += piece.length;
    if (receivedByteLength > request.maxBytes) request.onByteLimitExceeded(receivedByteLength, reply);
    pieces.push(piece);
  }
}

/** Reads one range of a file. Never rejects: a failure is logged, and the result is null. */
export async function requestRange(request: RangeRequest): Promise<RangeFetchResult | null> {
  const { url, range, cache, timeoutMs, log } = request;
  const transfer = new AbortController();
  const signal = request.signal ? AbortSignal.any([request.signal, transfer.signal]) : transfer.signal;
  if (signal.aborted) {
    log('range-fetch-aborted', { url, range, reason: 'external-signal-before-fetch' });
    return null;
  }

  function withExtractorTimeout<Result>(stage: Promise<Result>) {
    const timer = setTimeout(() => transfer.abort(new Error('timeout')), timeoutMs);
    return stage.finally(() => clearTimeout(timer));
  }

  try {
    const response = await withExtractorTimeout(fetch(url, { headers: { Range: range }, cache, signal }));
    const reply = readReply(response, range);
    log('range-fetch-result', { url, ...reply });
    if (!request.accepts(reply)) return null;
    return {
      ...reply,
      bytes: await withExtractorTimeout(readBody(response, reply, request)),
      contentStart: parseContentRangeStart(reply.contentRange) ?? (reply.status === 200 ? 0 : null),
      contentLength: parseContentRangeLength(reply.contentRange),
    };
  } catch (error) {
    const hasTimedOut = transfer.signal.aborted;
    const about = { url, range, timeoutMs: hasTimedOut ? timeoutMs : null };
    if (request.signal?.aborted) log('range-fetch-aborted', { ...about, reason: 'external-signal' });
    else log('range-fetch-error', { ...about, ...describeProbeFailure(transfer.signal.reason ?? error) });
    return null;
  } finally {
    // Without this, the rest of the body would still be downloaded, and use a connection that the player
    // needs.
    transfer.abort();
  }
}
