import type { ServerResponse } from 'node:http';

/**
 * How many answers of one kind are open, for example streams. Real providers allow an account only a few at
 * the same time.
 */
export interface AnswerCount {
  open: number;
  /** The highest number of answers that were open at one time. A test may set it back to 0. */
  most: number;
}

const streamPath = /^\/(live|movie|series|timeshift|hls)\/.*(?<!\.m3u8)$/;

export const isStream = ({ pathname }: URL) => streamPath.test(pathname);

/** Counts the answer until its connection closes, and returns how many others of its kind are open. */
export function countAnswer(count: AnswerCount, response: ServerResponse): number {
  count.open++;
  count.most = Math.max(count.most, count.open);
  response.once('close', () => count.open--);
  return count.open - 1;
}
