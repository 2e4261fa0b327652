import type { DownloadTask } from '@qelvo/bridge';
import { warn } from '@qelvo/common';
import { buildDownloadSourceReference, isReferenceProtected } from '@qelvo/shell';

/**
 * Returns whether any of the downloads is locked. The folder with all downloads may then be opened only with
 * the PIN. Also true when the locks can't be read.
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
