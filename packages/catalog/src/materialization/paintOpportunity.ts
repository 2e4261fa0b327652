/** Frames stop in a hidden window, and what waits for them must go on there. */
const longestWaitMs = 500;

/** Resolves once the interface could draw what it has just been given. */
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
