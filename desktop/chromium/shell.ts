/*
 * Hands URLs, files and folders to the Linux desktop by running its command-line tools. Every call
 * goes through `run`, whose null means failure, and the methods turn that null into an exception,
 * a text or a second attempt.
 */
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import type { Shell } from 'electron';
import type { ElectronPart } from './electronPart';
import { run } from './run';

const open = async (target: string) => (await run('xdg-open', [target])) !== null;

export const shell = {
  async openExternal(url: string) {
    if (!(await open(url))) throw new Error('Failed to open the address.');
  },
  /** Resolves to the reason of a failure, or to an empty text if the target was opened. */
  async openPath(target: string) {
    return (await open(target)) ? '' : 'Failed to open path';
  },
  showItemInFolder(item: string) {
    // The item is passed as an array of texts in single quotes. An apostrophe in the path would
    // end the text early, so it becomes %27.
    const call = [
      '--session',
      '--dest=org.freedesktop.FileManager1',
      '--object-path=/org/freedesktop/FileManager1',
      '--method=org.freedesktop.FileManager1.ShowItems',
      `['${pathToFileURL(item).href.replaceAll("'", '%27')}']`,
      '',
    ];
    void run('gdbus', ['call', ...call]).then((answer) => {
      // If the file manager can't be asked over D-Bus, at least the folder that contains the item
      // is opened.
      if (answer === null) void open(path.dirname(item));
    });
  },
  async trashItem(item: string) {
    // After `--`, a name that starts with a dash isn't taken for an option.
    if ((await run('gio', ['trash', '--', item])) === null) throw new Error('Failed to move item to trash');
  },
} satisfies ElectronPart<Shell>;
