import { basename, join, resolve } from 'node:path';
import { type DownloadsSnapshot, downloadsChangedChannel } from '@qelvo/bridge';
import { app, BrowserWindow } from 'electron';
import { createWakefulness } from '../keepAwake';
import { createManifestWriter, loadManifest } from './manifest';
import {
  createTaskRecord,
  type DownloadedItem,
  type DownloadTaskRecord,
  isValidDesktopDownloadTaskId,
  sortDesktopDownloadTasks,
  toPublicTask,
} from './taskRecord';

const progressBroadcastIntervalMs = 250;
const progressPersistIntervalMs = 750;

/**
 * Returns the system's folder for downloads. On Windows `getPath` throws if the folder's drive isn't
 * connected, and the program must start anyway.
 */
function findDownloadsFolder() {
  try {
    return app.getPath('downloads');
  } catch {
    return join(app.getPath('home'), 'Downloads');
  }
}

/** Keeps the tasks in memory, saves them in the manifest and sends them to every window. */
export class DownloadTaskStore {
  tasks: DownloadTaskRecord[] = [];
  defaultFolderPath = '';
  folderPath = '';
  private queueSequence = 0;
  private writeManifest: ReturnType<typeof createManifestWriter> | null = null;
  private broadcastTimer: NodeJS.Timeout | null = null;
  private persistTimer: NodeJS.Timeout | null = null;
  private readonly keepAwake = createWakefulness('prevent-app-suspension');

  constructor(private readonly isSuspended: () => boolean) {}

  async load() {
    this.defaultFolderPath = join(findDownloadsFolder(), 'Qelvo');
    const manifestPath = join(app.getPath('userData'), 'desktop-downloads-v1.json');
    const manifest = await loadManifest(manifestPath);
    this.folderPath = manifest.folderPath ?? this.defaultFolderPath;
    this.queueSequence = manifest.queueSequence;
    this.tasks = [...manifest.tasks];
    this.writeManifest = createManifestWriter(manifestPath);
  }

  findTask(taskId: unknown) {
    if (!isValidDesktopDownloadTaskId(taskId)) return null;
    return this.tasks.find((task) => task.id === taskId) ?? null;
  }

  removeTask(task: DownloadTaskRecord) {
    this.tasks = this.tasks.filter((other) => other !== task);
  }

  /** Creates a task for the current folder, at the end of the queue. The caller adds it to `tasks`. */
  createTask(item: DownloadedItem, createdAt?: string) {
    const place = { destinationFolder: this.folderPath, queueOrder: this.takeQueueOrder() };
    return createTaskRecord(item, place, createdAt);
  }

  takeQueueOrder() {
    this.queueSequence += 1;
    return this.queueSequence;
  }

  getSnapshot(): DownloadsSnapshot {
    const folder = resolve(this.folderPath);
    return {
      tasks: sortDesktopDownloadTasks(this.tasks).map(toPublicTask),
      settings: {
        folderName: basename(folder) || 'Qelvo',
        isDefault: folder === resolve(this.defaultFolderPath),
      },
      suspensionReason: this.isSuspended() ? 'playback' : null,
    };
  }

  /** Saves and shows the tasks at once. This is for changes that a person made or waits for. */
  async commit() {
    await this.persistNow();
    this.emitNow();
  }

  /** Saves and shows the tasks after a short delay. This is for changes that come many times a second. */
  touch() {
    this.schedulePersist();
    this.broadcastTimer ??= setTimeout(() => this.emitNow(), progressBroadcastIntervalMs);
  }

  persistNow() {
    const { folderPath, queueSequence, tasks } = this;
    return this.writeManifest?.({ folderPath, queueSequence, tasks }) ?? Promise.resolve();
  }

  schedulePersist() {
    this.persistTimer ??= setTimeout(() => {
      this.persistTimer = null;
      void this.persistNow();
    }, progressPersistIntervalMs);
  }

  emitNow() {
    if (this.broadcastTimer) clearTimeout(this.broadcastTimer);
    this.broadcastTimer = null;
    this.keepAwake(this.tasks.some(({ status }) => status === 'downloading' || status === 'recording'));
    const snapshot = this.getSnapshot();
    for (const window of BrowserWindow.getAllWindows()) {
      if (window.isDestroyed() || window.webContents.isDestroyed()) continue;
      window.webContents.send(downloadsChangedChannel, snapshot);
    }
  }

  async close() {
    if (this.broadcastTimer) clearTimeout(this.broadcastTimer);
    if (this.persistTimer) clearTimeout(this.persistTimer);
    this.broadcastTimer = null;
    this.persistTimer = null;
    await this.persistNow();
  }
}
