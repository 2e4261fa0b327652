import { createArtworkRequestQueue } from '../artwork/requestQueue';

/**
 * Chromium opens at most six connections to the app's proxy, and the video preview beside the guide needs
 * one.
 */
const guidesAtOnce = 5;

/** Calls `ask` when fewer than `guidesAtOnce` requests are running. */
export type AskInTurn = <Answer>(ask: () => Promise<Answer>) => Promise<Answer>;

/**
 * Makes a queue for guide requests. Without it, the time limit of a request would already run while the
 * request waits for a free connection.
 */
export function createGuideTurns(): AskInTurn {
  const schedule = createArtworkRequestQueue(guidesAtOnce);
  return (ask) => new Promise((resolve) => schedule((finish) => void resolve(ask().finally(finish))));
}
