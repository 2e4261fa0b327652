/** A hidden window draws no frames, so the wait for a frame must end after this time. */
const longestWaitMs = 500;

/** Resolves when the browser has had time to draw the latest changes of the interface. */
export const waitForFirstCatalogPaintOpportunity = (): Promise<void> =>
  new Promise((resolve) => {
    if (typeof requestAnimationFrame !== 'function') {
      setTimeout(resolve, 0);
      return;
    }
    const timer = setTimeout(resolve, longestWaitMs);
    requestAnimationFrame(() => {
      requestAnimationFrame(() => {
        clearTimeout(timer);
        resolve();
      });
    });
  });
