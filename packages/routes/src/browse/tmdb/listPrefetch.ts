/*
 * Feeds a queue of title lookups from the state of the list. The ids in view are queued as
 * `visible`, and a series that stays hovered for 400 ms is queued as `hover`. `follow` reads the
 * current state and compares it with what it queued last, so it can be called after every change.
 */
import type { CatalogItem } from '@qelvo/catalog';
import type { Ids } from '@qelvo/library';
import type { BrowseCore } from '../contracts';
import { buildKey, createLatestRun } from '../latestRun';
import { createDesktopPrefetchCoordinator, type DesktopPrefetchCoordinator } from '../prefetchCoordinator';

const tmdbDesktopHoverDwellMs = 400;
const tmdbDesktopConcurrency = 2;

/** Runs `lookUp` for the titles in view. A series on which the pointer rests comes first. */
export function createListPrefetch(
  { input, gate, items, intents }: BrowseCore,
  lookUp: (item: CatalogItem, signal: AbortSignal) => Promise<void>,
) {
  const latestQueue = createLatestRun();
  const latestHover = createLatestRun();
  let queue: DesktopPrefetchCoordinator<string> | null = null;
  let queuedIds: Ids | null = null;

  async function openQueue(signal: AbortSignal) {
    // The new queue holds nothing yet. Without this reset, `follow` would skip ids that were given
    // to the former queue.
    queuedIds = null;
    queue = createDesktopPrefetchCoordinator<string>({
      concurrency: tmdbDesktopConcurrency,
      async run(id, runSignal) {
        // The queue carries only ids, so the item is read when its turn comes. An id that `items`
        // no longer finds is skipped.
        const item = items.find(id);
        if (item) await lookUp(item, runSignal);
      },
    });
    signal.addEventListener('abort', queue.clear);
  }

  function followHover(id: string | null) {
    if (!id) return latestHover(null);
    latestHover(id, async (signal) => {
      const enqueue = () => queue?.enqueue({ key: id, value: id, priority: 'hover' });
      const timer = setTimeout(enqueue, tmdbDesktopHoverDwellMs);
      signal.addEventListener('abort', () => {
        clearTimeout(timer);
        queue?.cancelQueued(id);
        // If this title is still in view, the next `follow` must queue it again.
        queuedIds = null;
      });
    });
  }

  return {
    follow() {
      const { locale, routeType } = input.get();
      const { visibleItemIds, hoveredItemId } = intents.state.get();
      const hoveredId = routeType === 'serie' ? hoveredItemId : null;
      latestQueue(buildKey(locale, items.state.get().loadKey, gate.revision.get()), openQueue);
      // Comes before the comparison below, because the end of an earlier hover resets `queuedIds`.
      followHover(hoveredId);
      // Compares the reference, not the contents: a new array with the same ids is queued again.
      if (visibleItemIds === queuedIds) return;
      queuedIds = visibleItemIds;
      queue?.retainQueued(hoveredId ? [...visibleItemIds, hoveredId] : visibleItemIds);
      for (const id of visibleItemIds) queue?.enqueue({ key: id, value: id, priority: 'visible' });
    },
    stop() {
      latestHover(null);
      latestQueue(null);
    },
  };
}
