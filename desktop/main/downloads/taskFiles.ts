import { mkdir, rename, stat } from 'node:fs/promises';
import { extname } from 'node:path';
import { setTimeout as delay } from 'node:timers/promises';
import { DownloadError } from './errorCodes';
import { chooseUniqueFileName, fileExists } from './fileNames';
import { resolveFinalPath } from './taskPaths';
import type { DownloadTaskRecord } from './taskRecord';

/**
 * Windows refuses a rename with these codes while another program has the file open. Virus scanners open
 * every new file.
 */
const busyCodes = new Set(['EBUSY', 'EPERM', 'EACCES']);
const renamePausesMs = [50, 100, 200, 400, 800, 1600];

export const fileSize = (path: string) =>
  stat(path).then(
    ({ size }) => size,
    (error: NodeJS.ErrnoException) => {
      if (error.code === 'ENOENT') return 0;
      throw error;
    },
  );

async function renameWhenFree(from: string, to: string) {
  for (const pauseMs of renamePausesMs) {
    try {
      return await rename(from, to);
    } catch (error) {
      if (!busyCodes.has((error as NodeJS.ErrnoException).code ?? '')) throw error;
      await delay(pauseMs);
    }
  }
  await rename(from, to);
}

/**
 * Gives the finished file the name that was chosen when the transfer began, or a new one if another file has
 * this name by now.
 */
export async function moveToFinalName(
  task: DownloadTaskRecord,
  partialPath: string,
  tasks: readonly DownloadTaskRecord[],
) {
  const chosenPath = resolveFinalPath(task);
  if (!chosenPath || !task.finalFileName) throw new DownloadError('destination-unavailable');
  await mkdir(task.destinationFolder, { recursive: true });
  if (await fileExists(chosenPath)) {
    const extension = extname(task.finalFileName);
    const stem = task.finalFileName.slice(0, task.finalFileName.length - extension.length);
    task.finalFileName = await chooseUniqueFileName(task, extension, stem, tasks);
  }
  await renameWhenFree(partialPath, resolveFinalPath(task) ?? chosenPath);
}
