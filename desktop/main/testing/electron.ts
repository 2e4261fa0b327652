/**
 * The unit tests of the main process use this module instead of Electron. Its network requests are real, and
 * its files lie in a temporary folder.
 */
import { EventEmitter } from 'node:events';
import { mkdtempSync, rmSync } from 'node:fs';
import { rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';

export { net } from '../../chromium/net';

const folder = mkdtempSync(join(tmpdir(), 'qelvo-host-'));
process.once('exit', () => rmSync(folder, { recursive: true, force: true }));

export const app = { getPath: (name: string) => join(folder, name) };
export const BrowserWindow = { getAllWindows: () => [], fromWebContents: () => null };
export const dialog = { showOpenDialog: async () => ({ canceled: true, filePaths: [] as string[] }) };

export const shell = {
  trashItem: (path: string) => rm(path),
  showItemInFolder: () => undefined,
};

export const powerMonitor = new EventEmitter();

/** What each active blocker keeps awake, by the blocker's id. */
export const blockers = new Map<number, string>();
let lastBlocker = 0;
export const powerSaveBlocker = {
  start(kind: string) {
    lastBlocker += 1;
    blockers.set(lastBlocker, kind);
    return lastBlocker;
  },
  stop: (id: number) => blockers.delete(id),
};

const reverse = (text: string) => [...text].reverse().join('');
export const safeStorage = {
  isEncryptionAvailable: () => true,
  encryptString: (text: string) => Buffer.from(reverse(text)),
  decryptString: (bytes: Buffer) => reverse(bytes.toString()),
};
