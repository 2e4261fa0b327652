import { readRange } from '@qelvo/lab';
import { onTestFinished } from 'vitest';

export const fileUrl = 'http://panel.example/movie/runa/secret/7.mkv';

export interface ServerHabits {
  readonly ignoresRanges?: boolean;
  /** The server sends at most this many bytes in one answer. */
  readonly maxBytes?: number;
  /** Gets the number of a request, counted from 1. Returns true if the server should refuse the request. */
  refuses?(requestNumber: number): boolean;
}

export function answerRange(file: Uint8Array<ArrayBuffer>, header: string, habits: ServerHabits = {}) {
  const range = habits.ignoresRanges ? undefined : readRange(header, file.length);
  if (range === 'unsatisfiable') return new Response(null, { status: 416 });
  if (!range) return new Response(file, { headers: { 'content-length': String(file.length) } });
  const end = Math.min(range.end, range.start + (habits.maxBytes ?? file.length));
  const headers = { 'content-range': `bytes ${range.start}-${end - 1}/${file.length}` };
  return new Response(file.subarray(range.start, end), { status: 206, headers });
}

/**
 * Replaces a property until the test ends. Unlike `vi.spyOn`, it doesn't keep the data of each call in
 * memory.
 */
export function replace<Owner, Name extends keyof Owner>(owner: Owner, name: Name, value: Owner[Name]) {
  const original = owner[name];
  owner[name] = value;
  onTestFinished(() => {
    owner[name] = original;
  });
}

/**
 * Answers every `fetch` of the test with bytes of `file`. Returns the requested ranges and the logged
 * warnings.
 */
export function serveFile(file: Uint8Array<ArrayBuffer>, habits: ServerHabits = {}) {
  const ranges: string[] = [];
  const log: string[] = [];
  replace(console, 'warn', (...line) => void log.push(JSON.stringify(line)));
  replace(globalThis, 'fetch', async (_url, init) => {
    const range = new Headers(init?.headers).get('range') ?? '';
    const isRefused = habits.refuses?.(ranges.length + 1);
    ranges.push(range);
    return isRefused ? new Response(null, { status: 503 }) : answerRange(file, range, habits);
  });
  return { ranges, log };
}
