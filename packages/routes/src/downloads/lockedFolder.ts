import type { DownloadTask } from '@qelvo/bridge';
import { warn } from '@qelvo/common';
import { buildDownloadSourceReference, isReferenceProtected } from '@qelvo/shell';

/** In the opened folder a person can play every file. When the locks can't be read, the answer is yes. */
export async function hasLockedDownload(tasks: readonly DownloadTask[]): Promise<boolean> {
  try {
    const locks = await Promise.all(tasks.map(buildDownloadSourceReference).map(isReferenceProtected));
    return locks.includes(true);
  } catch (error) {
    warn('[downloads] locks not read', error);
    return true;
  }
}
