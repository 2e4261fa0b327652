import { mkdir, readFile, rename, writeFile } from 'node:fs/promises';
import { dirname, isAbsolute } from 'node:path';
import { isRecord, warn } from '@qelvo/common';
import {
  type DownloadTaskRecord,
  isFiniteNonNegativeNumber,
  isInternalDownloadTask,
  recoverDownloadTaskAfterRestart,
} from './taskRecord';

const manifestVersion = 1;

export interface DownloadsManifest {
  readonly folderPath: string | null;
  readonly queueSequence: number;
  readonly tasks: readonly DownloadTaskRecord[];
}

const emptyManifest: DownloadsManifest = { folderPath: null, queueSequence: 0, tasks: [] };

/** Returns the stored tasks, or an empty manifest at the first start and when the file can't be used. */
export async function loadManifest(path: string): Promise<DownloadsManifest> {
  try {
    const value: unknown = JSON.parse(await readFile(path, 'utf8'));
    if (isRecord(value) && value.version === manifestVersion && Array.isArray(value.tasks)) {
      const { folderPath, queueSequence } = value;
      return {
        folderPath: typeof folderPath === 'string' && isAbsolute(folderPath) ? folderPath : null,
        queueSequence: isFiniteNonNegativeNumber(queueSequence) ? queueSequence : 0,
        tasks: value.tasks.filter(isInternalDownloadTask).map(recoverDownloadTaskAfterRestart),
      };
    }
  } catch (error) {
    const { code, name } = error as NodeJS.ErrnoException;
    if (code === 'ENOENT') return emptyManifest;
    warn('[desktop-downloads] manifest could not be loaded', name);
  }
  await keepUnusableManifest(path);
  return emptyManifest;
}

/**
 * Renames a manifest that is damaged or comes from a newer version, because the next write would replace it.
 */
async function keepUnusableManifest(path: string) {
  try {
    await rename(path, path.replace(/(\.json)?$/, `.kept-${Date.now()}$1`));
  } catch (error) {
    const { code, name } = error as NodeJS.ErrnoException;
    warn('[desktop-downloads] manifest could not be kept', name, { code });
  }
}

/**
 * Returns a function that writes the manifest. It turns the tasks into text before it waits for an earlier
 * write, because the tasks can change meanwhile.
 */
export function createManifestWriter(path: string) {
  let chain = Promise.resolve();

  const write = async (text: string) => {
    try {
      await mkdir(dirname(path), { recursive: true });
      const temporaryPath = `${path}.tmp`;
      await writeFile(temporaryPath, text, { mode: 0o600 });
      await rename(temporaryPath, path);
    } catch (error) {
      const { code, name } = error as NodeJS.ErrnoException;
      warn('[desktop-downloads] manifest could not be saved', name, { code });
    }
  };

  return (manifest: DownloadsManifest) => {
    const text = JSON.stringify({ version: manifestVersion, ...manifest }, null, 2);
    chain = chain.then(() => write(text));
    return chain;
  };
}
