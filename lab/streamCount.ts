import type { ServerResponse } from 'node:http';

/** What a panel counts against an account's limit of connections. */
export interface StreamCount {
  open: number;
  /** The most that were open at one time; set it back as you like. */
  most: number;
}

const streamPath = /^\/(live|movie|series|timeshift|hls)\/.*(?<!\.m3u8)$/;

/** Answers how many others are open. */
export function countStream(count: StreamCount, url: URL, response: ServerResponse): number {
  if (!streamPath.test(url.pathname)) return 0;
  count.open++;
  count.most = Math.max(count.most, count.open);
  response.once('close', () => count.open--);
  return count.open - 1;
}
