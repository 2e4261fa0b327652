import { randomUUID } from 'node:crypto';
import type { DownloadErrorCode, DownloadTask } from '@qelvo/bridge';
import { isRecord } from '@qelvo/common';

/**
 * A download or a recording as it is stored. `toPublicTask` leaves out the fields that the app's pages don't
 * need.
 */
export interface DownloadTaskRecord extends Writable<Omit<DownloadTask, 'progress' | 'fileName'>> {
  /** Encrypted with Electron's `safeStorage`, as base64; empty for a recording. */
  encryptedSourceUrl: string;
  /** The download folder when the task was created. A later change of the folder doesn't affect the task. */
  destinationFolder: string;
  partialFileName: string;
  /** Null until the server's first answer tells the file's type. */
  finalFileName: string | null;
  /** The queued task with the lowest number runs first. */
  queueOrder: number;
}

type Writable<T> = { -readonly [Key in keyof T]: T[Key] };

const statuses = ['recording', 'downloading', 'queued', 'paused', 'failed', 'completed'];
const mediaKinds = ['movie', 'episode', 'recording'];
const pauseReasons = [null, 'user', 'playback'];

export const isFiniteNonNegativeNumber = (value: unknown): value is number =>
  typeof value === 'number' && Number.isFinite(value) && value >= 0;

export const isValidDesktopDownloadTaskId = (value: unknown): value is string =>
  typeof value === 'string' && /^[A-Za-z0-9_-]{1,160}$/.test(value);

export const parsePlaybackSessionId = (value: unknown) =>
  typeof value === 'string' && value.length <= 512 ? value.trim() || null : null;

const isText = (value: unknown): value is string => typeof value === 'string';
const isNullOr = (test: (value: unknown) => boolean) => (value: unknown) => value === null || test(value);

const fieldTests: Record<string, (value: unknown) => boolean> = {
  id: isValidDesktopDownloadTaskId,
  referenceId: isText,
  providerId: isText,
  title: isText,
  encryptedSourceUrl: isText,
  destinationFolder: isText,
  partialFileName: isText,
  createdAt: isText,
  updatedAt: isText,
  subtitle: isNullOr(isText),
  imageUrl: isNullOr(isText),
  finalFileName: isNullOr(isText),
  mediaKind: (value) => mediaKinds.includes(value as string),
  status: (value) => statuses.includes(value as string),
  pauseReason: (value) => pauseReasons.includes(value as string | null),
  downloadedBytes: isFiniteNonNegativeNumber,
  queueOrder: isFiniteNonNegativeNumber,
  playbackPosition: isFiniteNonNegativeNumber,
  totalBytes: isNullOr(isFiniteNonNegativeNumber),
  playbackDuration: isNullOr(isFiniteNonNegativeNumber),
  recordingSessionId: (value) =>
    value === undefined || value === null || parsePlaybackSessionId(value) !== null,
};

export const isInternalDownloadTask = (value: unknown): value is DownloadTaskRecord =>
  isRecord(value) && Object.entries(fieldTests).every(([field, test]) => test(value[field]));

export type DownloadedItem = Pick<
  DownloadTaskRecord,
  'referenceId' | 'providerId' | 'mediaKind' | 'title' | 'subtitle' | 'imageUrl'
>;

export function createTaskRecord(
  item: DownloadedItem,
  { destinationFolder, queueOrder }: Pick<DownloadTaskRecord, 'destinationFolder' | 'queueOrder'>,
  createdAt = new Date().toISOString(),
): DownloadTaskRecord {
  const id = randomUUID();
  return {
    id,
    ...item,
    status: 'queued',
    pauseReason: null,
    downloadedBytes: 0,
    totalBytes: null,
    errorCode: null,
    createdAt,
    updatedAt: createdAt,
    playbackPosition: 0,
    playbackDuration: null,
    recordingSessionId: null,
    encryptedSourceUrl: '',
    destinationFolder,
    partialFileName: `${id}.${item.mediaKind === 'recording' ? 'ts' : 'part'}`,
    finalFileName: null,
    queueOrder,
  };
}

/**
 * Queues a download again in its old place if it was running or waited for the end of a playback. A task that
 * the user paused stays paused.
 */
export function recoverDownloadTaskAfterRestart(task: DownloadTaskRecord): DownloadTaskRecord {
  const waits = task.status === 'downloading' || task.pauseReason === 'playback';
  return {
    ...task,
    ...(waits ? { status: 'queued', pauseReason: null } : {}),
    recordingSessionId: task.recordingSessionId || null,
  };
}

export const changeTask = (task: DownloadTaskRecord, change: Partial<DownloadTaskRecord>) =>
  Object.assign(task, change, { updatedAt: new Date().toISOString() });

export const markTaskFailed = (task: DownloadTaskRecord, errorCode: DownloadErrorCode) =>
  changeTask(task, { status: 'failed', pauseReason: null, errorCode, recordingSessionId: null });

export const calculateDownloadProgress = ({ totalBytes, downloadedBytes }: DownloadTaskRecord) =>
  totalBytes ? Math.min(downloadedBytes / totalBytes, 1) : null;

export function toPublicTask(task: DownloadTaskRecord): DownloadTask {
  const {
    encryptedSourceUrl: _sourceUrl,
    destinationFolder: _folder,
    partialFileName: _partial,
    finalFileName,
    queueOrder: _order,
    ...shown
  } = task;
  return { ...shown, progress: calculateDownloadProgress(task), fileName: finalFileName };
}

const compareTexts = (left: string, right: string) => (left < right ? -1 : left > right ? 1 : 0);

/**
 * Running tasks come first and finished ones last. Of the finished tasks, the one that was changed or played
 * most recently comes first.
 */
export const sortDesktopDownloadTasks = (tasks: readonly DownloadTaskRecord[]) =>
  [...tasks].sort((left, right) => {
    if (left.status !== right.status) return statuses.indexOf(left.status) - statuses.indexOf(right.status);
    if (left.status === 'completed') return compareTexts(right.updatedAt, left.updatedAt);
    return compareTexts(left.createdAt, right.createdAt);
  });
