/*
 * Collects TMDB payloads by item and writes them to the library in small batches.
 * `queueTmdbPersistence` fills the map and starts a timer, unless one is running. After the delay
 * and an idle moment, `writeIfQuiet` checks again whether it may write, stores at most one batch,
 * and schedules the next round while anything is left. `flushPendingTmdbPersistence` empties the
 * same map without waiting.
 */
import {
  type CatalogItem,
  getBrowseListPersistenceLastActivityAt,
  hasActiveBrowseListPersistence,
  type TmdbPayload,
} from '@qelvo/catalog';
import { warn } from '@qelvo/common';
import type { LibraryWrites } from '@qelvo/library';
import { applyVodDetailTmdbPayload } from './itemData';

const persistenceBatchSize = 20;
const persistenceIdleTimeoutMs = 2000;
const persistenceFallbackDelayMs = 40;
const persistenceQuietWindowMs = 2500;
const delayWhileLoadingMs = 220;
const leastDelayDuringListWriteMs = 120;

function resolvePersistenceFlushDelay(input: {
  readonly now: number;
  readonly isLoading: boolean;
  readonly persistenceEligibleAt: number;
  readonly isListBeingWritten: boolean;
  /** 0 if no list has been written yet. */
  readonly listWrittenAt: number;
}): number {
  // Only a delay of 0 permits writing. Loading and a running list write give at least 220 and 120
  // ms, so they always hold it back.
  if (input.isLoading) return delayWhileLoadingMs;
  const listQuietAt = input.listWrittenAt > 0 ? input.listWrittenAt + persistenceQuietWindowMs : 0;
  if (input.isListBeingWritten) return Math.max(leastDelayDuringListWriteMs, listQuietAt - input.now);
  // The later of the two moments counts. With `now` 10000, `persistenceEligibleAt` 11000 and a
  // list written at 9000, the list is quiet at 11500, and the delay is 1500.
  return Math.max(0, Math.max(input.persistenceEligibleAt, listQuietAt) - input.now);
}

const whenIdle = (run: () => void) =>
  typeof requestIdleCallback === 'function'
    ? requestIdleCallback(run, { timeout: persistenceIdleTimeoutMs })
    : setTimeout(run, persistenceFallbackDelayMs);

interface PendingWrite {
  readonly playlistId: string;
  readonly payloads: readonly TmdbPayload[];
}

export interface TmdbWriteBack {
  queueTmdbPersistence(item: CatalogItem, payload: TmdbPayload): void;
  /** To be called when the person does something: the wait for a quiet moment starts again. */
  postpone(): void;
  /** Stores all queued payloads now, without waiting for a quiet moment. */
  flushPendingTmdbPersistence(): Promise<void>;
}

/**
 * Waits for a quiet moment, and then adds TMDB's answers to the stored items. An item is read only then,
 * because it may be changed or deleted during the wait.
 */
export function createTmdbWriteBack(options: {
  readonly writes: Pick<LibraryWrites, 'patchItems'>;
  isLoading(): boolean;
}): TmdbWriteBack {
  const pendingPersistenceByKey = new Map<string, PendingWrite>();
  let persistenceEligibleAt = 0;
  let isScheduled = false;

  const resolveDelay = () =>
    resolvePersistenceFlushDelay({
      now: Date.now(),
      isLoading: options.isLoading(),
      persistenceEligibleAt,
      isListBeingWritten: hasActiveBrowseListPersistence(),
      listWrittenAt: getBrowseListPersistenceLastActivityAt(),
    });

  /** Stores the oldest waiting answer, together with others of the same playlist. */
  async function persistTmdbBatch() {
    // A `Map` keeps the order of insertion, and setting an existing key again keeps its place, so
    // an item with a second payload doesn't move to the back.
    const [oldest] = pendingPersistenceByKey.values();
    if (!oldest) return;
    const { playlistId } = oldest;
    const ofPlaylist = [...pendingPersistenceByKey].filter(
      ([, pending]) => pending.playlistId === playlistId,
    );
    const batch = new Map(ofPlaylist.slice(0, persistenceBatchSize));
    // Removed before the write, so that a payload arriving meanwhile gets a new entry and isn't
    // lost with this batch. If the write fails, the batch isn't queued again.
    for (const id of batch.keys()) pendingPersistenceByKey.delete(id);
    try {
      await options.writes.patchItems(playlistId, [...batch.keys()], (stored) =>
        (batch.get(stored.id)?.payloads ?? []).reduce(applyVodDetailTmdbPayload, stored),
      );
    } catch (error) {
      warn('[tmdb] answers not stored', error);
    }
  }

  function ensurePersistenceFlushScheduled() {
    if (isScheduled || pendingPersistenceByKey.size === 0) return;
    isScheduled = true;
    setTimeout(() => whenIdle(() => void writeIfQuiet()), resolveDelay());
  }

  async function writeIfQuiet() {
    // Loading, a list write or `postpone` may have moved the quiet moment since the timer was set.
    // `isScheduled` stays true during the write, so no second round starts beside it.
    if (resolveDelay() === 0) await persistTmdbBatch();
    isScheduled = false;
    ensurePersistenceFlushScheduled();
  }

  function postpone() {
    persistenceEligibleAt = Date.now() + persistenceQuietWindowMs;
  }

  return {
    postpone,
    queueTmdbPersistence({ id, playlistId }, payload) {
      const earlier = pendingPersistenceByKey.get(id)?.payloads ?? [];
      pendingPersistenceByKey.set(id, { playlistId: playlistId ?? '', payloads: [...earlier, payload] });
      postpone();
      ensurePersistenceFlushScheduled();
    },
    async flushPendingTmdbPersistence() {
      // Ends even if writes fail, because each batch leaves the map before it is written.
      while (pendingPersistenceByKey.size > 0) await persistTmdbBatch();
    },
  };
}
