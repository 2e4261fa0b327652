import { createArtworkRequestQueue } from '../artwork/requestQueue';

/** The page has six connections to the host's proxy, and the guide's preview takes one. */
const guidesAtOnce = 5;

/** Sends a request for a guide when a connection is free. */
export type AskInTurn = <Answer>(ask: () => Promise<Answer>) => Promise<Answer>;

/**
 * Makes a queue for requests of guides. Without it, a request's time limit would already run while the
 * request waits for a connection.
 */
export function createGuideTurns(): AskInTurn {
  const schedule = createArtworkRequestQueue(guidesAtOnce);
  return (ask) => new Promise((resolve) => schedule((finish) => void resolve(ask().finally(finish))));
}
