import { createReadStream } from 'node:fs';
import { stat } from 'node:fs/promises';
import type { Answer, LabRequest } from '../answer.ts';

/** Bytes that can be read from any position: those of a file, or invented ones as in `patternSource`. */
export interface Source {
  readonly size: number;
  readonly type: string;
  /** Reads the bytes from `start` up to `end`, which isn't included. */
  read(start: number, end: number): AsyncIterable<Buffer>;
}

export async function fileSource(file: string, type: string): Promise<Source> {
  const { size } = await stat(file);
  return {
    size,
    type,
    read: (start, end) => createReadStream(file, { start, end: end - 1, highWaterMark: 512 * 1024 }),
  };
}

/**
 * Makes up a file of any size, to measure speed and to test what happens on a full disk. Each byte depends on
 * its position.
 */
export function patternSource(size: number): Source {
  // The length is no power of two, so that a test notices a block at the wrong position.
  const pattern = Buffer.from(
    Array.from({ length: 999_983 }, (_, index) => (index * 31 + (index >> 8)) & 255),
  );
  return {
    size,
    type: 'application/octet-stream',
    async *read(start, end) {
      for (let at = start; at < end; ) {
        const from = at % pattern.length;
        const chunk = pattern.subarray(from, from + end - at);
        yield chunk;
        at += chunk.length;
      }
    },
  };
}

export function answerRange({ headers, faults }: LabRequest, source: Source): Answer {
  const size = Math.floor(source.size * (faults.number('length', 0.9) ?? 1));
  const range = faults.has('no-ranges') ? undefined : readRange(String(headers.range ?? ''), size);
  if (range === 'unsatisfiable') {
    return { status: 416, headers: { 'content-range': `bytes */${size}` }, body: '' };
  }
  const { start, end } = range ?? { start: 0, end: size };
  return {
    status: range ? 206 : 200,
    headers: {
      'content-type': source.type,
      'content-length': String(end - start),
      ...(!faults.has('no-ranges') && { 'accept-ranges': 'bytes' }),
      ...(range && { 'content-range': `bytes ${start}-${end - 1}/${size}` }),
    },
    body: end > start ? source.read(start, end) : '',
  };
}

/**
 * Reads a `Range` header with a single range; its `end` isn't included. Undefined for every other header, and
 * then the whole file is sent.
 */
export function readRange(
  header: string,
  size: number,
): { readonly start: number; readonly end: number } | 'unsatisfiable' | undefined {
  const [, first, last] = /^bytes=(\d*)-(\d*)$/.exec(header) ?? [];
  if (!first && !last) return undefined;
  const start = first ? Number(first) : Math.max(0, size - Number(last));
  const end = first && last ? Math.min(size, Number(last) + 1) : size;
  return start >= size || start >= end ? 'unsatisfiable' : { start, end };
}
