/*
 * Runs the file manager against real files: `choose` writes a file to the temp directory, lets the
 * stubbed dialog pick it and passes it through the whole import. All tests share one manager and
 * its directory of copies, which `beforeAll` prepares, so what an earlier test leaves there counts
 * in later ones.
 */
import { mkdirSync, readdirSync, statSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import { parseDesktopManagedM3uSourceUrl } from '@qelvo/bridge/managedM3u';
import type { WebContents } from 'electron';
import { beforeAll, expect, it, vi } from 'vitest';
import { app, dialog } from '../testing/electron';
import { DesktopM3uFileManager } from './DesktopM3uFileManager';

vi.mock('electron', () => import('../testing/electron'));

const manager = new DesktopM3uFileManager();
const playlist = '#EXTM3U\n#EXTINF:-1,One\nhttp://tv.example/user/password/1.ts\n';
const copies = join(app.getPath('userData'), 'managed-m3u');

beforeAll(() => manager.initialize());

async function choose(name: string, content: string | Uint8Array) {
  const path = join(app.getPath('temp'), name);
  mkdirSync(app.getPath('temp'), { recursive: true });
  writeFileSync(path, content);
  vi.spyOn(dialog, 'showOpenDialog').mockResolvedValue({ canceled: false, filePaths: [path] });
  const answer = await manager.chooseFile({} as WebContents);
  return 'source' in answer ? answer.source : answer;
}

// Each name and content fails a different check of the import. In Latin-1, "ü" is the single byte
// 0xFC, which is never valid in UTF-8.
it.each([
  ['list.txt', playlist, 'unsupported-file'],
  ['empty.m3u', '', 'invalid-playlist'],
  ['latin-1.m3u', Buffer.from(playlist.replace('One', 'Münster'), 'latin1'), 'invalid-encoding'],
])('refuses %s', async (name, content, errorCode) => {
  expect(await choose(name, content)).toEqual({ ok: false, errorCode });
});

it('keeps copies that only the owner reads, until no provider needs them', async () => {
  // On Linux this is a single file name. The display name keeps only what follows the backslash,
  // trimmed: "neu.M3U8".
  const used = await choose('Kanäle 100% \\ neu.M3U8', playlist);
  const unused = await choose('old.m3u', playlist);
  if (!('sourceId' in used) || !('sourceId' in unused)) throw new Error('Not imported');
  const { providerUrl, ...address } = used;
  expect(parseDesktopManagedM3uSourceUrl(providerUrl)).toEqual(address);
  expect(statSync(manager.resolveManagedPath(used.sourceId)).mode & 0o777).toBe(0o600);

  writeFileSync(join(copies, 'notes.txt'), '');
  // One invalid id refuses the whole list, so nothing is deleted, not even the copy of `unused`.
  expect(await manager.reconcile([used.sourceId, 'not an id'])).toBe(false);
  // Two copies and the note. The refused imports above must not have left a file.
  expect(readdirSync(copies)).toHaveLength(3);
  // Ids are compared in lower case, so this one still protects its copy.
  expect(await manager.reconcile([used.sourceId.toUpperCase()])).toBe(true);
  expect(readdirSync(copies).sort()).toEqual([`${used.sourceId}.m3u`, 'notes.txt'].sort());
  expect(String(await manager.readSource(used.sourceId))).toBe(playlist);
});
