/**
 * Long work pauses after this time, so that the interface can draw and react. It is half of a frame at 60
 * frames a second.
 */
const sliceMs = 8;

interface PageScheduler {
  postTask(task: () => void): Promise<void>;
}

/**
 * Lets the browser do its other work, and then resolves. Unlike a timer, this isn't delayed when the window
 * is hidden.
 */
const nextTask = () => {
  const { scheduler } = globalThis as { readonly scheduler?: PageScheduler };
  if (scheduler) return scheduler.postTask(() => {});
  // Node has no `scheduler`, so it uses message ports. A page doesn't, because cleaning up thousands of ports
  // would take half a second.
  return new Promise<void>((resolve) => {
    const { port1, port2 } = new MessageChannel();
    port1.onmessage = () => {
      port1.close();
      resolve();
    };
    port2.postMessage(null);
  });
};

/**
 * `isOver` returns true when long work should pause. `next` makes the pause, and resolves when the work can
 * go on.
 */
export const createSlices = () => {
  let end = performance.now() + sliceMs;
  return {
    isOver: () => performance.now() >= end,
    async next() {
      await nextTask();
      end = performance.now() + sliceMs;
    },
  };
};

/**
 * Runs long work without blocking the interface, and resolves to the result of `work`. The work can only be
 * interrupted where it yields, so it should yield after every item.
 */
export const runInSlices = async <Result>(work: Generator<unknown, Result>): Promise<Result> => {
  const slices = createSlices();
  for (;;) {
    const step = work.next();
    if (step.done) return step.value;
    if (slices.isOver()) await slices.next();
  }
};
