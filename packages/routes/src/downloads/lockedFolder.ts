import type { DownloadTask } from '@qelvo/bridge';
import { warn } from '@qelvo/common';
import { buildDownloadSourceReference, isReferenceProtected } from '@qelvo/shell';

/** Whoever is shown the folder can open every file in it. When in doubt, the answer is yes. */
export async function hasLockedDownload(tasks: readonly DownloadTask[]): Promise<boolean> {
  try {
    const locks = await Promise.all(tasks.map(buildDownloadSourceReference).map(isReferenceProtected));
    return locks.includes(true);
  } catch (error) {
    warn('[downloads] locks not read', error);
    return true;
  }
}
