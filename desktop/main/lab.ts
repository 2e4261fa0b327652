/**
 * The host of the tests and of `npm run dev`. Tests can answer its file dialogs in advance, and read what it
 * has opened in other programs.
 */
import { appendFileSync, existsSync, readFileSync, writeFileSync } from 'node:fs';
import { dialog, shell } from 'electron';
import './index';

const { QELVO_DIALOG_ANSWERS: answersFile, QELVO_OPENED_LOG: openedLog } = process.env;

if (answersFile && existsSync(answersFile)) {
  // Each dialog takes the first line from this file: a path, or an empty line for "cancel".
  dialog.showOpenDialog = async () => {
    const [answer = '', ...rest] = readFileSync(answersFile, 'utf8').split('\n');
    writeFileSync(answersFile, rest.join('\n'));
    return { canceled: answer === '', filePaths: answer === '' ? [] : [answer] };
  };
}

if (openedLog) {
  const record = async (target: string) => {
    appendFileSync(openedLog, `${target}\n`);
    return '';
  };
  Object.assign(shell, { openExternal: record, openPath: record, showItemInFolder: record });
}

// Electron would show an uncaught error in a dialog that nobody answers, and keep running.
for (const event of ['uncaughtException', 'unhandledRejection'])
  process.on(event, (error) => {
    console.error(error);
    process.exit(1);
  });
