/*
 * Shows the desktop's file chooser by running an external program, and shapes the answer like
 * Electron's. `kdialog` runs only if `run` gives no text at all for `zenity`; an empty text counts
 * as an answer. In the end, empty text means cancelled, so a result holds at most one path.
 */
import type { OpenDialogOptions } from 'electron';
import { BrowserWindow } from './browserWindow';
import { run } from './run';

async function choose(options: OpenDialogOptions): Promise<string> {
  const isFolder = options.properties?.includes('openDirectory') ?? false;
  // For the extensions mp4 and mkv, `zenity` gets two filters, `*.mp4` and `*.mkv`, and `kdialog`
  // gets the single text `*.mp4 *.mkv`.
  const extensions = options.filters?.flatMap((filter) => filter.extensions.map((name) => `*.${name}`)) ?? [];
  const title = options.title ?? 'Qelvo';
  const start = options.defaultPath ?? '.';
  const answer =
    (await run('zenity', [
      '--file-selection',
      `--title=${title}`,
      `--filename=${start}${isFolder ? '/' : ''}`,
      ...(isFolder ? ['--directory'] : extensions.map((pattern) => `--file-filter=${pattern}`)),
    ])) ??
    (await run('kdialog', [
      '--title',
      title,
      isFolder ? '--getexistingdirectory' : '--getopenfilename',
      start,
      ...(isFolder || extensions.length === 0 ? [] : [extensions.join(' ')]),
    ]));
  return answer?.trim() ?? '';
}

export const dialog = {
  /** Accepts a parent window as Electron does, but ignores it: the desktop's dialogs belong to no window. */
  async showOpenDialog(...values: [BrowserWindow, OpenDialogOptions] | [OpenDialogOptions]) {
    const options = values.find((value) => !(value instanceof BrowserWindow)) as OpenDialogOptions;
    const chosen = await choose(options);
    return { canceled: chosen === '', filePaths: chosen === '' ? [] : [chosen] };
  },
  showErrorBox(title: string, content: string) {
    console.error(`${title}: ${content}`);
  },
};
