import { stat } from 'node:fs/promises';
import { resolve } from 'node:path';
import { resolveManagedPath } from './taskPaths';
import type { DownloadTaskRecord } from './taskRecord';

const maximumStemLength = 140;
/** The longest file name that file systems allow, in bytes. Non-Latin letters take two to four bytes each. */
const maximumNameBytes = 255;
const reservedDeviceName = /^(?:CON|PRN|AUX|NUL|COM[1-9]|LPT[1-9])(?:\.|$)/i;

/** Turns a title into a file name that is valid on every system. */
export function sanitizeDownloadFileStem(text: string | null) {
  const stem = (text ?? '')
    .normalize('NFKC')
    // biome-ignore lint/suspicious/noControlCharactersInRegex: these are the characters to replace
    .replace(/[<>:"/\\|?*\u0000-\u001F]/g, ' ')
    .replace(/\s+/g, ' ')
    .trim()
    .replace(/[. ]+$/, '')
    .slice(0, maximumStemLength)
    // `slice` may have left half of a character at the end, for example of an emoji.
    .replace(/[\uD800-\uDBFF]$/, '')
    .trim();
  return !stem || reservedDeviceName.test(stem) ? 'Qelvo Video' : stem;
}

export const buildDownloadFileStem = ({ mediaKind, title, subtitle }: DownloadTaskRecord) =>
  sanitizeDownloadFileStem(mediaKind === 'episode' && subtitle ? `${subtitle} - ${title}` : title);

const twoDigits = (value: number) => String(value).padStart(2, '0');

/** Formats the local time, because the file manager shows local times too. */
export function formatRecordingTimestamp(time: Date) {
  const date = [time.getFullYear(), twoDigits(time.getMonth() + 1), twoDigits(time.getDate())].join('-');
  const clock = [time.getHours(), time.getMinutes(), time.getSeconds()].map(twoDigits).join('-');
  return `${date} ${clock}`;
}

export const buildRecordingFileStem = (programTitle: string | null, channelTitle: string, startedAt: Date) =>
  sanitizeDownloadFileStem(
    [programTitle?.trim(), channelTitle, formatRecordingTimestamp(startedAt)].filter(Boolean).join(' - '),
  );

export const fileExists = (path: string) =>
  stat(path).then(
    () => true,
    () => false,
  );

/** Joins `stem` and `ending`. A stem that is too long for the file system loses characters at its end. */
function fitFileName(stem: string, ending: string) {
  const room = new Uint8Array(maximumNameBytes - Buffer.byteLength(ending));
  const { read } = new TextEncoder().encodeInto(stem, room);
  return `${stem.slice(0, read).trimEnd()}${ending}`;
}

/** Chooses "Title.mp4", then "Title (2).mp4" and so on, until no file and no other task has the name. */
export async function chooseUniqueFileName(
  task: DownloadTaskRecord,
  extension: string,
  stem: string,
  tasks: readonly DownloadTaskRecord[],
) {
  const folder = resolve(task.destinationFolder);
  const takenNames = new Set(
    tasks
      .filter((other) => other.id !== task.id && resolve(other.destinationFolder) === folder)
      .map((other) => other.finalFileName),
  );
  for (let number = 1; number <= 9999; number += 1) {
    const name = fitFileName(stem, `${number > 1 ? ` (${number})` : ''}${extension}`);
    const path = resolveManagedPath(task.destinationFolder, name);
    if (path && !takenNames.has(name) && !(await fileExists(path))) return name;
  }
  return fitFileName(stem, ` - ${task.id.slice(0, 8)}${extension}`);
}
