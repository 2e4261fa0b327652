/*
 * Keeps a live recording's task in step with the file that the player writes. Preparing reserves a
 * file name, adds the task to the shared store and returns the partial path to write to. A timer
 * then copies the growing file size into the task. Finishing, after a stop or a restart, repairs
 * the clock of the partial file, moves it to its final name and completes the task, or marks it
 * failed if nothing usable was recorded.
 */
import { mkdir, rm } from 'node:fs/promises';
import type {
  DownloadErrorCode,
  DownloadTask,
  RecordingStartRequest,
  RecordingStopAnswer,
} from '@qelvo/bridge';
import { warn } from '@qelvo/common';
import { DownloadError } from './errorCodes';
import { buildRecordingFileStem, chooseUniqueFileName } from './fileNames';
import { straightenClock } from './recordedClock';
import { fileSize, moveToFinalName } from './taskFiles';
import { resolveFinalPath, resolvePartialFolder, resolvePartialPath } from './taskPaths';
import { changeTask, type DownloadTaskRecord, markTaskFailed, toPublicTask } from './taskRecord';
import type { DownloadTaskStore } from './taskStore';

const recordingProgressIntervalMs = 1000;

/**
 * `outputPath` is the partial file, which gets its final name only when the recording is finished.
 */
export type PreparedRecording =
  | { readonly ok: true; readonly taskId: string; readonly outputPath: string; readonly task: DownloadTask }
  | { readonly ok: false; readonly errorCode: DownloadErrorCode };

/** Creates and finishes the tasks of live recordings, one at a time. The native player writes the files. */
export class LiveRecordings {
  /**
   * Covers the time before the new task is in the store. Until then `findRunning` can't see it, so
   * a second request would start another recording.
   */
  private preparationInFlight = false;
  private progressTimer: NodeJS.Timeout | null = null;
  private progressRefreshInFlight = false;

  constructor(private readonly store: DownloadTaskStore) {}

  async prepareRecording(request: RecordingStartRequest): Promise<PreparedRecording> {
    if (this.preparationInFlight || this.findRunning())
      return { ok: false, errorCode: 'recording-unavailable' };
    this.preparationInFlight = true;
    const startedAt = new Date();
    const task = this.createTask(request, startedAt);
    try {
      await mkdir(resolvePartialFolder(task), { recursive: true });
      const stem = buildRecordingFileStem(request.programTitle ?? null, request.channelTitle, startedAt);
      // The name counts as taken for other tasks once this task is in the store.
      task.finalFileName = await chooseUniqueFileName(task, '.ts', stem, this.store.tasks);
      const outputPath = resolvePartialPath(task);
      if (!outputPath) return { ok: false, errorCode: 'destination-unavailable' };
      this.store.tasks.push(task);
      await this.store.commit();
      this.trackProgress();
      return { ok: true, taskId: task.id, outputPath, task: toPublicTask(task) };
    } catch {
      // The error may have come before or after the task was added to the store.
      this.store.removeTask(task);
      return { ok: false, errorCode: 'destination-unavailable' };
    } finally {
      this.preparationInFlight = false;
    }
  }

  /** Finishes the task of a recording. `failureCode` is undefined after a normal stop. */
  async finalizeRecording(taskId: string, failureCode?: DownloadErrorCode): Promise<RecordingStopAnswer> {
    const task = this.store.findTask(taskId);
    if (task?.status !== 'recording') return { ok: false, errorCode: 'invalid-input' };
    this.stopProgressTracking();
    task.recordingSessionId = null;
    try {
      await finishFile(task, this.store.tasks, failureCode);
    } catch (error) {
      markTaskFailed(
        task,
        error instanceof DownloadError ? error.errorCode : (failureCode ?? 'recording-failed'),
      );
    }
    await this.store.commit();
    // A recording cut short by a failure is completed but has the code `recording-incomplete`, so
    // the answer is `ok: false` although there is a file to watch.
    const { errorCode } = task;
    return errorCode
      ? { ok: false, task: toPublicTask(task), errorCode }
      : { ok: true, task: toPublicTask(task) };
  }

  /** Finishes a recording that was still running when the program ended. */
  async recoverInterruptedRecording(task: DownloadTaskRecord) {
    task.recordingSessionId = null;
    try {
      const partialPath = resolvePartialPath(task);
      const finalPath = resolveFinalPath(task);
      const hasPartial = partialPath !== null && (await fileSize(partialPath)) > 0;
      // While the partial file has data, it is the one to finish, so the final path is checked
      // only without it.
      const finalSize = finalPath && !hasPartial ? await fileSize(finalPath) : 0;
      // The partial file may have got its final name just before the program ended.
      if (finalSize > 0) completeTask(task, finalSize);
      else await finishFile(task, this.store.tasks);
    } catch {
      markTaskFailed(task, 'recording-failed');
    }
  }

  /**
   * A size check that is already under way goes on, so `refreshProgress` looks at the status again
   * after its wait.
   */
  stopProgressTracking() {
    if (this.progressTimer) clearInterval(this.progressTimer);
    this.progressTimer = null;
  }

  private findRunning() {
    return this.store.tasks.find((task) => task.status === 'recording') ?? null;
  }

  private createTask(request: RecordingStartRequest, startedAt: Date) {
    const { referenceId, providerId, programTitle, channelTitle, imageUrl, playbackSessionId } = request;
    // For the programme "News" on channel "One", the title is "News" and the subtitle "One".
    // Without a programme, the title is "One" and the subtitle null.
    const item = {
      referenceId,
      providerId,
      mediaKind: 'recording',
      title: programTitle ?? channelTitle,
      subtitle: programTitle ? channelTitle : null,
      imageUrl: imageUrl ?? null,
    } as const;
    const task = this.store.createTask(item, startedAt.toISOString());
    // The status is set before the task joins the store, so the download queue, which takes only
    // `queued` tasks, never picks it.
    return Object.assign(task, { status: 'recording', recordingSessionId: playbackSessionId } as const);
  }

  private trackProgress() {
    this.stopProgressTracking();
    this.progressTimer = setInterval(() => void this.refreshProgress(), recordingProgressIntervalMs);
  }

  private async refreshProgress() {
    // Reading the size may take longer than the interval, and then this tick is skipped.
    if (this.progressRefreshInFlight) return;
    const task = this.findRunning();
    if (!task) return this.stopProgressTracking();
    const partialPath = resolvePartialPath(task);
    if (!partialPath) return;
    this.progressRefreshInFlight = true;
    try {
      const downloadedBytes = await fileSize(partialPath);
      // The recording may have ended during the read. An older size would then replace the final
      // one.
      if (task.status !== 'recording') return;
      changeTask(task, { downloadedBytes });
      this.store.touch();
    } catch {
      // The task keeps its last known size until the size is read again.
    } finally {
      this.progressRefreshInFlight = false;
    }
  }
}

const completeTask = (task: DownloadTaskRecord, size: number, errorCode: DownloadErrorCode | null = null) =>
  changeTask(task, {
    status: 'completed',
    pauseReason: null,
    errorCode,
    downloadedBytes: size,
    totalBytes: size,
  });

/** Completes the recording even after a failure, because the part that was recorded can be watched. */
async function finishFile(
  task: DownloadTaskRecord,
  tasks: readonly DownloadTaskRecord[],
  failureCode?: DownloadErrorCode,
) {
  const partialPath = resolvePartialPath(task);
  const size = partialPath ? await fileSize(partialPath) : 0;
  task.downloadedBytes = size;
  if (size === 0 || !partialPath) {
    // An error while removing the empty file is ignored, so that the task gets the reason of the
    // failed recording instead.
    if (partialPath) await rm(partialPath, { force: true }).catch(() => undefined);
    throw new DownloadError(failureCode ?? 'recording-failed');
  }
  // This comes before the move, while the file still has its partial path. If it fails, the
  // recording is kept with its jumps. The repair overwrites bytes in place, so `size` stays right.
  await straightenClock(partialPath, size).catch(({ name, code }) =>
    warn('[desktop-downloads] the clock of a recording could not be corrected', name, { code }),
  );
  await moveToFinalName(task, partialPath, tasks);
  // Any failure code becomes `recording-incomplete` here, for example `disk-full` after some data
  // was written. After a normal stop the argument is undefined, so the default null clears the
  // error.
  completeTask(task, size, failureCode && 'recording-incomplete');
}
