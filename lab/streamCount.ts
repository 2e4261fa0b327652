import type { ServerResponse } from 'node:http';

/** How many streams are open. Real providers allow an account only a few at the same time. */
export interface StreamCount {
  open: number;
  /** The highest number of streams that were open at one time. A test may set it back to 0. */
  most: number;
}

const streamPath = /^\/(live|movie|series|timeshift|hls)\/.*(?<!\.m3u8)$/;

/** Counts the stream until its connection closes, and returns how many other streams are open. */
export function countStream(count: StreamCount, url: URL, response: ServerResponse): number {
  if (!streamPath.test(url.pathname)) return 0;
  count.open++;
  count.most = Math.max(count.most, count.open);
  response.once('close', () => count.open--);
  return count.open - 1;
}
