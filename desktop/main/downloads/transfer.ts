import { once } from 'node:events';
import { createWriteStream } from 'node:fs';
import { mkdir } from 'node:fs/promises';
import type { Readable } from 'node:stream';
import { finished } from 'node:stream/promises';
import { safeStorage } from 'electron';
import { isEncodedBody, joinHeader } from '../network/headers';
import {
  busyStatuses,
  nativePlayerUserAgent,
  requestUpstream,
  type UpstreamAnswer,
} from '../network/upstream';
import { ConnectionsInUseError, DownloadError, PartialFileError } from './errorCodes';
import { buildDownloadFileStem, chooseUniqueFileName } from './fileNames';
import {
  isObviouslyNonMediaResponse,
  isUnsupportedDownloadPayload,
  isUnsupportedDownloadResponse,
  isUnsupportedDownloadSource,
  parseContentRange,
  resolveDesktopDownloadWriteMode,
  resolveDownloadFileExtension,
} from './mediaFormats';
import { decryptDesktopDownloadSourceUrl } from './sourceAddress';
import { fileSize, moveToFinalName } from './taskFiles';
import { resolvePartialFolder, resolvePartialPath } from './taskPaths';
import { changeTask, type DownloadTaskRecord } from './taskRecord';

export interface TransferContext {
  /** Aborted when the task is paused or deleted, when a playback begins, and when the app quits. */
  readonly signal: AbortSignal;
  readonly tasks: () => readonly DownloadTaskRecord[];
  readonly onProgress: () => void;
  /** A transfer that delivers nothing for this long has failed. */
  readonly idleTimeoutMs: number;
  /** False: asks for the whole file although there is a partial one. */
  readonly usesPartialFile: boolean;
  /** True: goes back to the partial file if the provider still has the film that it belongs to. */
  readonly mayGoBack: boolean;
}

/** A buffer of this size lets the next part arrive while the disk is still writing. */
const writeBufferBytes = 4 * 1024 ** 2;

/** Some providers send a short notice such as "Too many connections" instead of the film. */
const longestNoticeBytes = 50 * 1024 ** 2;

/**
 * Downloads a task's file, or the rest of it if there is a partial file, and gives the file its final name.
 */
export async function transferFile(task: DownloadTaskRecord, context: TransferContext) {
  const sourceUrl = decryptDesktopDownloadSourceUrl(safeStorage, task.encryptedSourceUrl);
  if (!sourceUrl) throw new DownloadError('secure-storage-unavailable');
  if (isUnsupportedDownloadSource(sourceUrl)) throw new DownloadError('unsupported-format');

  const partialPath = resolvePartialPath(task);
  if (!partialPath) throw new DownloadError('destination-unavailable');
  await mkdir(resolvePartialFolder(task), { recursive: true });
  task.downloadedBytes = await fileSize(partialPath);

  const idle = createIdleLimit(context);
  try {
    if (!isWhole(task)) await receiveFile(task, sourceUrl, partialPath, context, idle);
  } finally {
    idle.stop();
  }
  context.signal.throwIfAborted();
  if (task.totalBytes !== null && task.totalBytes !== task.downloadedBytes)
    throw new DownloadError('network');
  if (task.downloadedBytes === 0) throw new DownloadError('http');
  await moveToFinalName(task, partialPath, context.tasks());
}

/**
 * Returns true if the partial file is already complete. This happens when a transfer was stopped after its
 * last byte, or when the file couldn't be renamed.
 */
const isWhole = ({ downloadedBytes, totalBytes }: DownloadTaskRecord) =>
  downloadedBytes > 0 && downloadedBytes === totalBytes;

type IdleLimit = ReturnType<typeof createIdleLimit>;

function createIdleLimit({ signal, idleTimeoutMs }: TransferContext) {
  const stalled = new AbortController();
  const timer = setTimeout(() => stalled.abort(new DownloadError('network')), idleTimeoutMs);
  return {
    signal: AbortSignal.any([signal, stalled.signal]),
    refresh: () => void timer.refresh(),
    stop: () => clearTimeout(timer),
  };
}

const request = (sourceUrl: string, offset: number, signal: AbortSignal) =>
  requestUpstream({
    target: new URL(sourceUrl),
    method: 'GET',
    headers: {
      accept: '*/*',
      // In a compressed answer, ranges and lengths would count the compressed bytes instead of the file's.
      'accept-encoding': 'identity',
      'user-agent': nativePlayerUserAgent,
      ...(offset > 0 ? { range: `bytes=${offset}-` } : {}),
    },
    signal,
  });

async function receiveFile(
  task: DownloadTaskRecord,
  sourceUrl: string,
  partialPath: string,
  context: TransferContext,
  idle: IdleLimit,
) {
  const offset = context.usesPartialFile ? task.downloadedBytes : 0;
  const answer = await request(sourceUrl, offset, idle.signal);
  try {
    const total = readFileLength(answer);
    if (offset > 0 && isOfAnotherFile(task, answer, total)) {
      throw isNotice(task, total) ? new ConnectionsInUseError() : new PartialFileError(false);
    }
    const mode = checkAnswer(answer, offset);
    // Neither an empty answer nor a notice must overwrite the partial file.
    if (total === 0) throw new DownloadError('http');
    if (isNotice(task, total)) throw new ConnectionsInUseError();
    // This is still the film that the partial file belongs to. Only a notice had no rest.
    const hasRest = total === task.totalBytes && task.downloadedBytes < (total ?? 0);
    if (!context.usesPartialFile && context.mayGoBack && hasRest) throw new PartialFileError(true);
    const contentType = joinHeader(answer.headers['content-type']);
    task.totalBytes = total;
    task.finalFileName ??= await chooseUniqueFileName(
      task,
      resolveDownloadFileExtension(sourceUrl, answer.finalUrl, contentType),
      buildDownloadFileStem(task),
      context.tasks(),
    );
    if (mode === 'restart') task.downloadedBytes = 0;
    await writeBody(task, answer.body, partialPath, mode, () => {
      idle.refresh();
      context.onProgress();
    });
  } finally {
    answer.body.destroy();
  }
}

/**
 * Returns true if the partial file can't be continued: it is longer than the source, the source's length has
 * changed, or the answer is a part of a compressed file.
 */
function isOfAnotherFile(
  task: DownloadTaskRecord,
  { status, headers }: UpstreamAnswer,
  total: number | null,
) {
  if (status === 416 || (status === 206 && isEncodedBody(headers))) return true;
  return status === 206 && total !== null && task.totalBytes !== null && total !== task.totalBytes;
}

function isNotice({ totalBytes, downloadedBytes }: DownloadTaskRecord, total: number | null) {
  const expected = totalBytes ?? downloadedBytes;
  return total !== null && total < Math.min(expected / 2, longestNoticeBytes);
}

function checkAnswer({ status, headers, finalUrl }: UpstreamAnswer, requestedOffset: number) {
  const contentType = joinHeader(headers['content-type']);
  if (busyStatuses.has(status)) throw new ConnectionsInUseError();
  if (status < 200 || status > 299) throw new DownloadError('http');
  if (isUnsupportedDownloadResponse(finalUrl, contentType)) throw new DownloadError('unsupported-format');
  if (isObviouslyNonMediaResponse(contentType)) throw new DownloadError('http');

  const range = parseContentRange(joinHeader(headers['content-range']));
  const mode = resolveDesktopDownloadWriteMode({
    statusCode: status,
    requestedOffset,
    contentRangeStart: range?.start ?? null,
  });
  if (mode === 'reject') throw new DownloadError('http');
  return mode;
}

/** Returns the length of the whole file, also if the answer has only a part of it. Null if it isn't told. */
function readFileLength({ status, headers }: UpstreamAnswer) {
  // Some servers compress the file although they were asked not to. Its real length is then unknown.
  if (isEncodedBody(headers)) return null;
  const range = parseContentRange(joinHeader(headers['content-range']));
  if (range?.total || status === 416) return range?.total ?? null;
  const text = joinHeader(headers['content-length']).trim();
  const length = Number(text);
  return text && Number.isFinite(length) && length >= 0 ? length + (range?.start ?? 0) : null;
}

async function writeBody(
  task: DownloadTaskRecord,
  body: Readable,
  partialPath: string,
  mode: 'append' | 'restart',
  onChunk: () => void,
) {
  const file = createWriteStream(partialPath, {
    flags: mode === 'append' ? 'a' : 'w',
    highWaterMark: writeBufferBytes,
  });
  // Settles when the file is closed. `deleteTask` waits for this before it deletes the file.
  const closed = finished(file);
  closed.catch(() => undefined);
  const offset = task.downloadedBytes;
  try {
    for await (const chunk of body as AsyncIterable<Buffer>) {
      if (task.downloadedBytes === 0 && isUnsupportedDownloadPayload(chunk)) {
        throw new DownloadError('unsupported-format');
      }
      if (file.errored) throw file.errored;
      changeTask(task, { downloadedBytes: task.downloadedBytes + chunk.length });
      onChunk();
      if (!file.write(chunk)) await once(file, 'drain');
    }
  } finally {
    file.end();
    // Only bytes that reached the disk count: the disk may be full.
    await closed.finally(() => changeTask(task, { downloadedBytes: offset + file.bytesWritten }));
  }
}
