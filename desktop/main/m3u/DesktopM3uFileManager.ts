/*
 * Imports a playlist that the user picks, and stores a cleaned copy under a random id in the app's
 * data directory. An import runs from the dialog through checks of name, size and encoding to the
 * sanitizer, and only then is anything written. The other methods find a copy again by its id
 * alone, since the file name is built from it. `initialize` must have finished first; until then
 * choosing, reading, deleting and reconciling are refused. Expected failures come back as values,
 * not as exceptions.
 */
import { randomUUID } from 'node:crypto';
import { mkdir, readdir, readFile, rename, rm, stat, unlink, writeFile } from 'node:fs/promises';
import { join } from 'node:path';
import type { ManagedM3uChoice, ManagedM3uErrorCode } from '@qelvo/bridge';
import { isSupportedDesktopM3uFileName, isValidDesktopM3uSourceId } from '@qelvo/bridge/managedM3u';
import { app, BrowserWindow, dialog, type OpenDialogOptions, type WebContents } from 'electron';
import {
  buildDesktopManagedM3uProviderUrl,
  normalizeDesktopM3uDisplayName,
  selectDesktopM3uFilesForCleanup,
} from './managedFiles';
import { sanitizeDesktopM3uPlaylist } from './sanitizePlaylist';

const managedDirectoryName = 'managed-m3u';
const desktopManagedM3uMaximumBytes = 50 * 1024 * 1024;
const maximumRetainedIds = 10_000;

const refuse = (errorCode: ManagedM3uErrorCode) => ({ ok: false, errorCode }) as const;

function mapFileError(error: unknown): ManagedM3uErrorCode {
  const { code } = error as NodeJS.ErrnoException;
  return code === 'ENOENT' || code === 'EACCES' || code === 'EPERM' ? 'file-unavailable' : 'file-operation';
}

/** Keeps a copy of each M3U file that the user has imported. */
export class DesktopM3uFileManager {
  private directoryPath = '';
  private initialized = false;
  /** Names of the temporary files that are being written. `reconcile` must not delete them. */
  private readonly writing = new Set<string>();

  async initialize() {
    if (this.initialized) return;
    this.directoryPath = join(app.getPath('userData'), managedDirectoryName);
    // With `recursive`, a directory that already exists is no error. If this fails, `initialized`
    // stays false and a later call tries again.
    await mkdir(this.directoryPath, { recursive: true, mode: 0o700 });
    this.initialized = true;
  }

  async chooseFile(owner: WebContents): Promise<ManagedM3uChoice> {
    if (!this.initialized) return refuse('file-operation');
    try {
      const path = await showPlaylistDialog(BrowserWindow.fromWebContents(owner));
      // The `await` matters: without it, a rejected import would bypass the `catch` below and
      // reach the caller as an exception.
      return path ? await this.importFile(path) : { ok: true, canceled: true };
    } catch (error) {
      return refuse(mapFileError(error));
    }
  }

  private async importFile(path: string): Promise<ManagedM3uChoice> {
    if (!isSupportedDesktopM3uFileName(path)) return refuse('unsupported-file');
    const file = await stat(path);
    if (!file.isFile() || file.size === 0) return refuse('invalid-playlist');
    // The size comes from `stat`, so a file that is too large is refused before it is read into
    // memory. Exactly 50 MiB (52,428,800 bytes) still passes.
    if (file.size > desktopManagedM3uMaximumBytes) return refuse('file-too-large');
    const text = decodeStrictUtf8(await readFile(path));
    if (text === null) return refuse('invalid-encoding');
    const playlist = sanitizeDesktopM3uPlaylist(text);
    if (!playlist.ok) return playlist;

    const sourceId = randomUUID();
    const displayName = normalizeDesktopM3uDisplayName(path);
    await this.writeCopy(sourceId, playlist.text);
    return {
      ok: true,
      source: {
        sourceId,
        displayName,
        providerUrl: buildDesktopManagedM3uProviderUrl(sourceId, displayName),
      },
    };
  }

  /**
   * Writes under a temporary name and renames at the end, so a file ending in ".m3u" is never half
   * written. The name is registered in `writing` before the file exists, and released whether or
   * not the write succeeds.
   */
  private async writeCopy(sourceId: string, text: string) {
    const path = this.resolveManagedPath(sourceId);
    const temporaryPath = `${path}.tmp`;
    // The bare name, because `reconcile` compares it with the names from `readdir`, which have no
    // directory.
    const temporaryName = `${sourceId}.m3u.tmp`;
    this.writing.add(temporaryName);
    try {
      // Only the owner may read the file, because its URLs may contain the account's user name and password.
      await writeFile(temporaryPath, text, { flag: 'wx', mode: 0o600 });
      await rename(temporaryPath, path);
    } catch (error) {
      // A failure to clean up is swallowed, so that the caller gets the original error.
      await rm(temporaryPath, { force: true }).catch(() => undefined);
      throw error;
    } finally {
      this.writing.delete(temporaryName);
    }
  }

  async deleteSource(sourceId: unknown) {
    if (!this.initialized || !isValidDesktopM3uSourceId(sourceId)) return false;
    try {
      await unlink(this.resolveManagedPath(sourceId));
      return true;
    } catch (error) {
      // A file that is already gone counts as deleted, so deleting twice returns true both times.
      return (error as NodeJS.ErrnoException).code === 'ENOENT';
    }
  }

  /** Deletes all stored M3U files except those with an id in `value`. Returns false if `value` is invalid. */
  async reconcile(value: unknown) {
    // An empty array is valid and deletes every stored copy. A copy just imported is kept only if
    // its id is in the list, because `writing` protects it only until the rename.
    if (!this.initialized || !Array.isArray(value) || value.length > maximumRetainedIds) return false;
    if (!value.every(isValidDesktopM3uSourceId)) return false;
    try {
      const entries = await readdir(this.directoryPath, { withFileTypes: true });
      const names = entries.filter((entry) => entry.isFile()).map((entry) => entry.name);
      const stale = selectDesktopM3uFilesForCleanup(names, value).filter((name) => !this.writing.has(name));
      // One file that can't be deleted doesn't stop the others, and the result is still true.
      await Promise.allSettled(stale.map((name) => unlink(join(this.directoryPath, name))));
      return true;
    } catch {
      return false;
    }
  }

  async readSource(sourceId: string) {
    if (!this.initialized || !isValidDesktopM3uSourceId(sourceId)) return null;
    return readFile(this.resolveManagedPath(sourceId)).catch(() => null);
  }

  /**
   * Ids in upper and lower case lead to the same file. The id isn't checked here; `deleteSource`
   * and `readSource` do that first, because one with "../" could lead out of the directory.
   */
  resolveManagedPath(sourceId: string) {
    return join(this.directoryPath, `${sourceId.toLowerCase()}.m3u`);
  }
}

async function showPlaylistDialog(owner: BrowserWindow | null) {
  const options: OpenDialogOptions = {
    properties: ['openFile'],
    filters: [{ name: 'M3U playlists', extensions: ['m3u', 'm3u8'] }],
  };
  const choice = await (owner ? dialog.showOpenDialog(owner, options) : dialog.showOpenDialog(options));
  return choice.canceled ? null : (choice.filePaths[0] ?? null);
}

/**
 * With `fatal`, invalid bytes throw and give null. Otherwise they would silently become
 * replacement characters in names and URLs.
 */
function decodeStrictUtf8(bytes: Uint8Array) {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    return null;
  }
}
