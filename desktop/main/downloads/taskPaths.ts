import { isAbsolute, join, relative, resolve, sep } from 'node:path';
import type { DownloadTaskRecord } from './taskRecord';

const partialDirectoryName = '.qelvo-partials';

export function isPathInsideDirectory(directory: string, candidate: string) {
  const path = relative(resolve(directory), resolve(candidate));
  return path !== '' && path !== '..' && !path.startsWith(`..${sep}`) && !isAbsolute(path);
}

/**
 * Returns the path of a file in `folder`, or null if the name is null or leads out of the folder. The names
 * are read from a file that somebody may have changed, so they can't be trusted.
 */
export function resolveManagedPath(folder: string, name: string | null) {
  const path = name === null ? null : join(folder, name);
  return path !== null && isPathInsideDirectory(folder, path) ? path : null;
}

export const resolvePartialFolder = (task: Pick<DownloadTaskRecord, 'destinationFolder'>) =>
  join(task.destinationFolder, partialDirectoryName);

export const resolvePartialPath = (task: DownloadTaskRecord) =>
  resolveManagedPath(resolvePartialFolder(task), task.partialFileName);

export const resolveFinalPath = (task: DownloadTaskRecord) =>
  resolveManagedPath(task.destinationFolder, task.finalFileName);
