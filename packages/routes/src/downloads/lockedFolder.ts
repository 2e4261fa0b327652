import type { DownloadTask } from '@qelvo/bridge';
import { warn } from '@qelvo/common';
import { buildDownloadSourceReference, isReferenceProtected } from '@qelvo/shell';

/**
 * Returns true if any download is locked, or if the locks can't be read. The folder with all downloads then
 * opens only with the PIN.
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
