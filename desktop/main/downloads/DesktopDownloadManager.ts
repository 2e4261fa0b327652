import { mkdir, rm } from 'node:fs/promises';
import { resolve } from 'node:path';
import type {
  DownloadErrorCode,
  DownloadsSnapshotAnswer,
  DownloadTaskAnswer,
  RecordingStartRequest,
} from '@qelvo/bridge';
import {
  BrowserWindow,
  dialog,
  type OpenDialogOptions,
  powerMonitor,
  safeStorage,
  shell,
  type WebContents,
} from 'electron';
import { followPage, type PageLifetime } from '../pageLifetime';
import { fileExists } from './fileNames';
import { isUnsupportedDownloadSource } from './mediaFormats';
import { DownloadQueue } from './queue';
import { LiveRecordings } from './recordings';
import { validateDesktopDownloadEnqueueInput, validatePlaybackProgress } from './requests';
import { encryptDesktopDownloadSourceUrl } from './sourceAddress';
import { fileSize } from './taskFiles';
import { resolveFinalPath, resolvePartialPath } from './taskPaths';
import { changeTask, type DownloadTaskRecord, markTaskFailed, toPublicTask } from './taskRecord';
import { DownloadTaskStore } from './taskStore';

const refuse = (errorCode: DownloadErrorCode) => ({ ok: false, errorCode }) as const;

/** Manages the downloads of movies and episodes, and the recordings of live channels. */
export class DesktopDownloadManager {
  /** The pages that have reported a running playback. Downloads wait until this map is empty. */
  private readonly playbackOwners = new Map<WebContents, PageLifetime>();
  /**
   * True while the native player is open. It can stay connected after the page has reported the end of the
   * playback, and some accounts allow only one connection.
   */
  private isPlayerOpen = false;
  private readonly isPlaybackSuspended = () => this.isPlayerOpen || this.playbackOwners.size > 0;
  private readonly store = new DownloadTaskStore(this.isPlaybackSuspended);
  private readonly queue = new DownloadQueue(this.store, this.isPlaybackSuspended);
  private readonly recordings = new LiveRecordings(this.store);
  private initialization: Promise<void> | null = null;

  initialize() {
    this.initialization ??= this.start();
    return this.initialization;
  }

  private async start() {
    await this.store.load();
    // The tasks are checked in parallel, because a network drive that isn't connected answers slowly.
    await Promise.all(this.store.tasks.map((task) => this.reconcileTask(task)));
    await this.store.persistNow();
    this.queue.start();
    // When the computer sleeps, all connections break.
    powerMonitor.on('suspend', () => void this.queue.stop());
    powerMonitor.on('resume', () => this.queue.start());
  }

  /**
   * Makes a task fit its file on the disk. The file may have been deleted, or be longer than the task says.
   */
  private async reconcileTask(task: DownloadTaskRecord) {
    if (task.status === 'recording') return this.recordings.recoverInterruptedRecording(task);
    if (task.status === 'completed' || task.errorCode === 'missing-file') {
      const path = resolveFinalPath(task);
      if (!path || !(await fileExists(path))) markTaskFailed(task, 'missing-file');
      // The file was missing at an earlier start but is back, for example because its drive is connected
      // again.
      else if (task.status === 'failed') changeTask(task, { status: 'completed', errorCode: null });
      return;
    }
    // A recording gets its final name even after a failure, so there is normally no partial file to check.
    if (task.mediaKind === 'recording') return;
    try {
      const partialPath = resolvePartialPath(task);
      if (!partialPath) throw new Error('The partial file lies outside its folder.');
      task.downloadedBytes = await fileSize(partialPath);
    } catch {
      markTaskFailed(task, 'destination-unavailable');
    }
  }

  getSnapshot() {
    return this.store.getSnapshot();
  }

  async enqueue(input: unknown): Promise<DownloadTaskAnswer> {
    const request = validateDesktopDownloadEnqueueInput(input);
    if (!request) return refuse('invalid-input');
    if (isUnsupportedDownloadSource(request.sourceUrl)) return refuse('unsupported-format');
    const encryptedSourceUrl = encryptDesktopDownloadSourceUrl(safeStorage, request.sourceUrl);
    if (!encryptedSourceUrl) return refuse('secure-storage-unavailable');

    const { sourceUrl: _sourceUrl, ...item } = request;
    const duplicate = this.store.tasks.find(
      ({ referenceId, providerId, mediaKind }) =>
        referenceId === request.referenceId &&
        providerId === request.providerId &&
        mediaKind === request.mediaKind,
    );
    if (duplicate?.status === 'failed') return this.queueAgain(duplicate, { ...item, encryptedSourceUrl });
    if (duplicate) return { ok: true, task: toPublicTask(duplicate) };
    const task = { ...this.store.createTask(item), encryptedSourceUrl };
    this.store.tasks.push(task);
    return this.commitTask(task);
  }

  /** Puts a task at the end of the queue; its partial file is kept and continued. */
  private async queueAgain(task: DownloadTaskRecord, change: Partial<DownloadTaskRecord> = {}) {
    changeTask(task, {
      ...change,
      status: 'queued',
      pauseReason: null,
      errorCode: null,
      queueOrder: this.store.takeQueueOrder(),
    });
    return this.commitTask(task);
  }

  private async commitTask(task: DownloadTaskRecord): Promise<DownloadTaskAnswer> {
    await this.store.commit();
    this.queue.schedulePump();
    return { ok: true, task: toPublicTask(task) };
  }

  async pause(taskId: unknown): Promise<DownloadTaskAnswer> {
    const task = this.store.findTask(taskId);
    if (task?.status !== 'queued' && task?.status !== 'downloading') return refuse('invalid-input');
    changeTask(task, { status: 'paused', pauseReason: 'user' });
    if (this.queue.activeTask === task) void this.queue.cancelActive();
    return this.commitTask(task);
  }

  async resume(taskId: unknown): Promise<DownloadTaskAnswer> {
    const task = this.store.findTask(taskId);
    // A failed recording can't resume, because it has no source URL.
    const canResume = task?.status === 'paused' || task?.status === 'failed';
    if (!task || !canResume || task.mediaKind === 'recording') return refuse('invalid-input');
    return this.queueAgain(task);
  }

  async deleteTask(taskId: unknown): Promise<DownloadsSnapshotAnswer> {
    const task = this.store.findTask(taskId);
    if (!task || task.status === 'recording') return refuse('invalid-input');
    // The task is paused so that the queue doesn't start it while its files are deleted.
    if (task.status === 'queued' || task.status === 'downloading') {
      changeTask(task, { status: 'paused', pauseReason: 'user' });
    }
    if (this.queue.activeTask === task) await this.queue.cancelActive();
    try {
      const hasFinalFile = task.status === 'completed' || task.mediaKind === 'recording';
      const finalPath = hasFinalFile ? resolveFinalPath(task) : null;
      if (finalPath && (await fileExists(finalPath))) await shell.trashItem(finalPath);
      const partialPath = resolvePartialPath(task);
      if (partialPath) await rm(partialPath, { force: true });
    } catch {
      return refuse('file-operation');
    }
    this.store.removeTask(task);
    await this.store.commit();
    this.queue.schedulePump();
    return { ok: true, snapshot: this.getSnapshot() };
  }

  async revealTask(taskId: unknown): Promise<DownloadTaskAnswer> {
    const task = this.store.findTask(taskId);
    if (task?.status !== 'completed' || !task.finalFileName) return refuse('invalid-input');
    const path = await this.resolvePlayablePath(taskId);
    if (!path) return refuse('missing-file');
    shell.showItemInFolder(path);
    return { ok: true, task: toPublicTask(task) };
  }

  async chooseFolder(page: WebContents): Promise<DownloadsSnapshotAnswer> {
    const owner = BrowserWindow.fromWebContents(page);
    const options: OpenDialogOptions = {
      defaultPath: this.store.folderPath,
      properties: ['openDirectory', 'createDirectory'],
    };
    const choice = await (owner ? dialog.showOpenDialog(owner, options) : dialog.showOpenDialog(options));
    const folder = choice.canceled ? undefined : choice.filePaths[0];
    if (!folder) return { ok: true, snapshot: this.getSnapshot() };
    try {
      await mkdir(folder, { recursive: true });
    } catch {
      return refuse('destination-unavailable');
    }
    return this.changeFolder(resolve(folder));
  }

  resetFolder() {
    return this.changeFolder(this.store.defaultFolderPath);
  }

  /** Changes the folder for new tasks. Existing tasks keep theirs. */
  private async changeFolder(folder: string): Promise<DownloadsSnapshotAnswer> {
    this.store.folderPath = folder;
    await this.store.commit();
    return { ok: true, snapshot: this.getSnapshot() };
  }

  async openFolder(): Promise<DownloadsSnapshotAnswer> {
    try {
      await mkdir(this.store.folderPath, { recursive: true });
      if (await shell.openPath(this.store.folderPath)) return refuse('file-operation');
      return { ok: true, snapshot: this.getSnapshot() };
    } catch {
      return refuse('destination-unavailable');
    }
  }

  updatePlaybackProgress(input: unknown): DownloadTaskAnswer {
    const progress = validatePlaybackProgress(input);
    const task = progress && this.store.findTask(progress.taskId);
    if (!progress || task?.status !== 'completed') return refuse('invalid-input');
    changeTask(task, { playbackPosition: progress.currentTime, playbackDuration: progress.duration });
    this.store.touch();
    return { ok: true, task: toPublicTask(task) };
  }

  setPlaybackActive(page: WebContents, active: unknown) {
    if (typeof active !== 'boolean') return false;
    this.playbackOwners.get(page)?.stop();
    this.playbackOwners.delete(page);
    if (active) {
      const lifetime = followPage(page);
      this.playbackOwners.set(page, lifetime);
      // A page that is gone can't report the end of its playback.
      lifetime.signal.addEventListener('abort', () => this.setPlaybackActive(page, false));
    }
    this.syncPlaybackSuspension();
    return true;
  }

  setPlayerOpen(isOpen: boolean) {
    if (isOpen === this.isPlayerOpen) return;
    this.isPlayerOpen = isOpen;
    this.syncPlaybackSuspension();
  }

  private syncPlaybackSuspension() {
    if (this.isPlaybackSuspended()) {
      const task = this.queue.activeTask;
      if (task?.status === 'downloading') changeTask(task, { status: 'paused', pauseReason: 'playback' });
      void this.queue.cancelActive();
    } else {
      // Tasks that waited for the end of the playback keep their `queueOrder`, so they run before newer ones.
      for (const task of this.store.tasks) {
        if (task.pauseReason === 'playback') changeTask(task, { status: 'queued', pauseReason: null });
      }
      this.queue.schedulePump();
    }
    this.store.schedulePersist();
    this.store.emitNow();
  }

  /**
   * Returns the path of a finished download, or null if there is none. If its file is missing, the task is
   * marked as failed.
   */
  async resolvePlayablePath(taskId: unknown) {
    const task = this.store.findTask(taskId);
    if (task?.status !== 'completed') return null;
    const path = resolveFinalPath(task);
    if (path && (await fileExists(path))) return path;
    markTaskFailed(task, 'missing-file');
    await this.store.commit();
    return null;
  }

  prepareRecording(request: RecordingStartRequest) {
    return this.recordings.prepareRecording(request);
  }

  finalizeRecording(taskId: string, failureCode?: DownloadErrorCode) {
    return this.recordings.finalizeRecording(taskId, failureCode);
  }

  async stop() {
    await this.queue.stop();
    this.recordings.stopProgressTracking();
    await this.store.close();
  }
}
