/** Begins a load and calls `finish` when the load has ended. Can return a function that stops the load. */
export type StartArtworkRequest = (finish: () => void) => (() => void) | undefined;

/** Queues a load and returns a function that cancels it. If the queue has room, calls `start` at once. */
export type ScheduleArtworkRequest = (start: StartArtworkRequest) => () => void;

interface ArtworkRequest {
  readonly start: StartArtworkRequest;
  stop?: () => void;
}

/** Starts loads in the order in which they came, and runs at most `limit` of them at once. */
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

/** The app's only queue for pictures, so that `requestConcurrency` limits all of them together. */
export const scheduleArtworkRequest = createArtworkRequestQueue(requestConcurrency);
