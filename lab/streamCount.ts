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

export function createAnswerCounter() {
  const count: AnswerCount = { open: 0, most: 0 };
  /** How many answers have ended but still count, because of the fault "lingering". */
  let lingering = 0;
  return {
    count,
    /**
     * Counts the answer until its connection closes, and an answer that wasn't refused for `lingerSeconds`
     * more. Returns how many others of its kind count at the moment.
     */
    add(response: ServerResponse, lingerSeconds = 0): number {
      const others = count.open + lingering;
      count.open++;
      count.most = Math.max(count.most, count.open);
      response.once('close', () => {
        count.open--;
        if (lingerSeconds === 0 || response.statusCode >= 400) return;
        lingering++;
        setTimeout(() => lingering--, 1000 * lingerSeconds).unref();
      });
      return others;
    },
  };
}
