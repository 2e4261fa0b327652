/** Resolves in the second animation frame from now, when the current changes have been painted. */
export const scheduleAfterDetailPaint = () =>
  new Promise<void>((resolve) => {
    if (typeof requestAnimationFrame !== 'function') setTimeout(resolve);
    else requestAnimationFrame(() => requestAnimationFrame(() => resolve()));
  });
