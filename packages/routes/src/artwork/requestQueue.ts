/** Begins a load, calls `finish` when it has ended, and may return how to stop it. */
export type StartArtworkRequest = (finish: () => void) => (() => void) | undefined;

/** Queues a load and returns its cancel. The load may start before that is returned. */
export type ScheduleArtworkRequest = (start: StartArtworkRequest) => () => void;

interface ArtworkRequest {
  readonly start: StartArtworkRequest;
  stop?: () => void;
}

/** First come, first served, and never more than `limit` at once. */
export function createArtworkRequestQueue(limit: number): ScheduleArtworkRequest {
  const waiting = new Set<ArtworkRequest>();
  const active = new Set<ArtworkRequest>();

  function pump() {
    for (const request of waiting) {
      if (active.size >= limit) return;
      waiting.delete(request);
      active.add(request);
      request.stop = request.start(() => release(request));
    }
  }

  function release(request: ArtworkRequest) {
    waiting.delete(request);
    active.delete(request);
    pump();
  }

  return (start) => {
    const request: ArtworkRequest = { start };
    waiting.add(request);
    pump();
    return () => {
      if (active.has(request)) request.stop?.();
      release(request);
    };
  };
}

const requestConcurrency = 6;

/** The one queue of the interface. */
export const scheduleArtworkRequest = createArtworkRequestQueue(requestConcurrency);
