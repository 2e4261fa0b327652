import { setTimeout as delay } from 'node:timers/promises';
import { ConnectionsInUseError, PartialFileError, resolveDownloadErrorCode } from './errorCodes';
import { changeTask, type DownloadTaskRecord, markTaskFailed } from './taskRecord';
import type { DownloadTaskStore } from './taskStore';
import { transferFile } from './transfer';

const transferIdleTimeoutMs = 45_000;

/** The errors of requests just before and after the computer sleeps, while it has no network. */
const sleepError = /ERR_(NETWORK_IO_SUSPENDED|NETWORK_CHANGED|INTERNET_DISCONNECTED)/;
const retryMs = 3000;

const isPassing = (error: unknown) =>
  error instanceof ConnectionsInUseError ||
  error instanceof PartialFileError ||
  sleepError.test(String(error));

interface ActiveTransfer {
  readonly task: DownloadTaskRecord;
  readonly cancel: AbortController;
  /** Settles when the transfer has closed its files. */
  readonly ended: Promise<void>;
}

const selectNextQueuedDownload = (tasks: readonly DownloadTaskRecord[]) =>
  tasks
    .filter((task) => task.status === 'queued')
    .reduce<DownloadTaskRecord | null>(
      (next, task) => (next && next.queueOrder <= task.queueOrder ? next : task),
      null,
    );

/** Transfers the queued tasks one after another. Starts none while `isSuspended` returns true. */
export class DownloadQueue {
  /** The running `pump`, or null when the queue is idle. */
  private running: Promise<void> | null = null;
  private stopped = true;
  private active: ActiveTransfer | null = null;

  constructor(
    private readonly store: DownloadTaskStore,
    private readonly isSuspended: () => boolean,
  ) {}

  get activeTask() {
    return this.active?.task ?? null;
  }

  schedulePump() {
    this.running ??= Promise.resolve().then(() => this.pump());
  }

  /** Ends the running transfer without changing the status of its task. */
  cancelActive() {
    this.active?.cancel.abort();
    return this.active?.ended ?? Promise.resolve();
  }

  start() {
    this.stopped = false;
    this.schedulePump();
  }

  /**
   * Puts the running transfer back into the queue and starts no other. Returns a promise that settles when the
   * queue has stopped, or null if it was idle.
   */
  stop() {
    this.stopped = true;
    const task = this.activeTask;
    if (task?.status === 'downloading') changeTask(task, { status: 'queued', pauseReason: null });
    void this.cancelActive();
    return this.running;
  }

  private async pump() {
    for (let task = this.takeNext(); task; task = this.takeNext()) {
      const cancel = new AbortController();
      const ended = this.runTask(task, cancel.signal);
      this.active = { task, cancel, ended };
      await ended;
      this.active = null;
      await this.store.commit();
    }
    // No other code runs between the last `takeNext` and this line, so no call of `schedulePump` gets lost.
    this.running = null;
  }

  private takeNext() {
    return this.stopped || this.isSuspended() ? null : selectNextQueuedDownload(this.store.tasks);
  }

  private async runTask(task: DownloadTaskRecord, signal: AbortSignal) {
    try {
      changeTask(task, { status: 'downloading', pauseReason: null, errorCode: null });
      await this.store.commit();
      signal.throwIfAborted();
      await this.transfer(task, signal);
      // The file is complete, so a pause at the last moment is ignored.
      changeTask(task, { status: 'completed', pauseReason: null, totalBytes: task.downloadedBytes });
    } catch (error) {
      if (!signal.aborted) markTaskFailed(task, resolveDownloadErrorCode(error));
    }
  }

  private async transfer(task: DownloadTaskRecord, signal: AbortSignal) {
    let usesPartialFile = true;
    let mayGoBack = true;
    for (let waitedMs = 0; ; waitedMs += retryMs) {
      try {
        return await transferFile(task, {
          signal,
          tasks: () => this.store.tasks,
          onProgress: () => this.store.touch(),
          idleTimeoutMs: transferIdleTimeoutMs,
          usesPartialFile,
          mayGoBack,
        });
      } catch (error) {
        if (!isPassing(error) || waitedMs >= transferIdleTimeoutMs) throw error;
        if (error instanceof PartialFileError) {
          usesPartialFile = error.isUsable;
          // Some servers never send the rest of a file. So the whole film is taken the second time.
          if (usesPartialFile) mayGoBack = false;
        }
        await delay(retryMs, undefined, { signal });
      }
    }
  }
}
