import type { MetFaults } from './faults.ts';

export type Body = string | Buffer | AsyncIterable<Buffer | string>;

export interface Answer {
  readonly status?: number;
  readonly headers: Readonly<Record<string, string>>;
  readonly body: Body;
  /** True for a live stream, which has no length. */
  readonly endless?: boolean;
}

export interface LabRequest {
  readonly method: string;
  readonly url: URL;
  /** The decoded parts of the path: "/a/b%20c" gives "a" and "b c". */
  readonly parts: readonly string[];
  readonly headers: Readonly<Record<string, string | string[] | undefined>>;
  readonly faults: MetFaults;
  text(): Promise<string>;
}

export function json(value: unknown, status = 200): Answer {
  return typed('application/json; charset=utf-8', JSON.stringify(value), status);
}

export function typed(type: string, body: Body, status = 200): Answer {
  return { status, headers: { 'content-type': type }, body };
}

export function notFound(): Answer {
  return typed('text/plain', 'Not found', 404);
}

export function page(title: string, content: string, status = 200): Answer {
  const style =
    'body{font:16px/1.5 system-ui;background:#0d0b09;color:#f6f0e5;max-width:44rem;margin:3rem auto;padding:0 1rem}a{color:#ecbc5b}input,button{display:block;width:100%;box-sizing:border-box;font:inherit;margin:.3rem 0 1rem;padding:.6rem}';
  return typed(
    'text/html; charset=utf-8',
    `<!doctype html><meta name="viewport" content="width=device-width"><title>${title}</title><style>${style}</style><h1>${title}</h1>${content}`,
    status,
  );
}

/** Joins many short texts into longer ones, so that the answer is sent with few writes. */
export async function* inChunks(texts: Iterable<string>): AsyncGenerator<string> {
  let chunk = '';
  for (const text of texts) {
    chunk += text;
    if (chunk.length < 64 * 1024) continue;
    yield chunk;
    chunk = '';
  }
  if (chunk) yield chunk;
}
