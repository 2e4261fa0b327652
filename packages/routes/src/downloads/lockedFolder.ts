import type { DownloadTask } from '@qelvo/bridge';
import { warn } from '@qelvo/common';
import { buildDownloadSourceReference, isReferenceProtected } from '@qelvo/shell';

/**
 * Returns whether one of these downloads is locked, because a person could play it from the opened folder.
 * Also true when the locks can't be read.
 */
export async function hasLockedDownload(tasks: readonly DownloadTask[]): Promise<boolean> {
  try {
    const locks = await Promise.all(tasks.map(buildDownloadSourceReference).map(isReferenceProtected));
    return locks.includes(true);
  } catch (error) {
    warn('[downloads] locks not read', error);
    return true;
  }
}
