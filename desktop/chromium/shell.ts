import { appendFileSync } from 'node:fs';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Shell } from 'electron';
import type { ElectronPart } from './electronPart';
import { run } from './run';

// If QELVO_OPENED_LOG names a file, URLs and paths are written into it instead of being opened. Tests read
// that file.
const record = process.env.QELVO_OPENED_LOG;

async function open(target: string): Promise<boolean> {
  if (record) {
    appendFileSync(record, `${target}\n`);
    return true;
  }
  return (await run('xdg-open', [target])) !== null;
}

export const shell = {
  async openExternal(url: string) {
    if (!(await open(url))) throw new Error('Failed to open the address.');
  },
  /** Resolves to the reason of a failure, or to an empty text if the target was opened. */
  async openPath(target: string) {
    return (await open(target)) ? '' : 'Failed to open path';
  },
  showItemInFolder(item: string) {
    if (record) return void open(item);
    const call = [
      '--session',
      '--dest=org.freedesktop.FileManager1',
      '--object-path=/org/freedesktop/FileManager1',
      '--method=org.freedesktop.FileManager1.ShowItems',
      `['${pathToFileURL(item).href.replaceAll("'", '%27')}']`,
      '',
    ];
    void run('gdbus', ['call', ...call]).then((answer) => {
      if (answer === null) void open(path.dirname(item));
    });
  },
  async trashItem(item: string) {
    if ((await run('gio', ['trash', '--', item])) === null) throw new Error('Failed to move item to trash');
  },
} satisfies ElectronPart<Shell>;
