/**
 * Many accounts allow only one stream, and their providers still count a viewer for some seconds after they
 * left. This is the longest time for which the player waits.
 */
const longestCountMs = 15_000;

let lastEnd = Number.NEGATIVE_INFINITY;

/** Call this whenever the app stops to receive a stream from a provider. */
export const noteStreamEnd = () => {
  lastEnd = performance.now();
};

/** Returns true if a provider that refuses a stream may still count the viewer of the last one. */
export const mayLastStreamCount = () => performance.now() - lastEnd < longestCountMs;
