/** Resolves once what is drawn now has been painted: in the second frame from here. */
export const scheduleAfterDetailPaint = () =>
  new Promise<void>((resolve) => {
    if (typeof requestAnimationFrame !== 'function') setTimeout(resolve);
    else requestAnimationFrame(() => requestAnimationFrame(() => resolve()));
  });
