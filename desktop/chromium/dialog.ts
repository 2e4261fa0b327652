import { existsSync, readFileSync, writeFileSync } from 'node:fs';
import type { OpenDialogOptions } from 'electron';
import { BrowserWindow } from './browserWindow';
import { run } from './run';

/**
 * Tests answer a dialog in advance, in the file that QELVO_DIALOG_ANSWERS names. Each dialog takes the first
 * line from this file: a path, or an empty line for "cancel".
 */
function takePreparedAnswer(): string | null {
  const file = process.env.QELVO_DIALOG_ANSWERS;
  if (!file || !existsSync(file)) return null;
  const [answer = '', ...rest] = readFileSync(file, 'utf8').split('\n');
  writeFileSync(file, rest.join('\n'));
  return answer;
}

async function choose(options: OpenDialogOptions): Promise<string> {
  const prepared = takePreparedAnswer();
  if (prepared !== null) return prepared;
  const isFolder = options.properties?.includes('openDirectory') ?? false;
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
