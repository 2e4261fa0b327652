/*
 * Turns a download task's numbers, date and state into text for the screen. Byte counts go through
 * `formatByteCount`, which `formatTaskProgress` calls once or twice, depending on whether the
 * total size is known. The functions keep no state; locale and translator come from the caller.
 */
import type { DownloadTask } from '@qelvo/bridge';
import type { Translator } from '@qelvo/i18n';
import { fillText } from '@qelvo/i18n';
import { resolveDownloadErrorKey } from '@qelvo/shell';

const kilobyte = 1024;
/**
 * Must stay sorted from largest to smallest, because `find` takes the first unit that fits.
 * `smallestUnit` relies on kilobytes being at index 2.
 */
const units = [
  { unit: 'gigabyte', size: kilobyte ** 3, digits: 1 },
  { unit: 'megabyte', size: kilobyte ** 2, digits: 1 },
  { unit: 'kilobyte', size: kilobyte, digits: 0 },
] as const;
const smallestUnit = units[2];

export function formatByteCount(byteCount: number, locale: string) {
  const count = Math.max(byteCount, 0);
  // Counts below 1024 match no unit and fall back to kilobytes, so 300 bytes give 0.29 and show as
  // "0 kB".
  const { unit, size, digits } = units.find((candidate) => count >= candidate.size) ?? smallestUnit;
  return (count / size).toLocaleString(locale, {
    style: 'unit',
    unit,
    unitDisplay: 'short',
    maximumFractionDigits: digits,
  });
}

export function formatTaskProgress(task: DownloadTask, locale: string, t: Translator) {
  const downloaded = formatByteCount(task.downloadedBytes, locale);
  if (task.totalBytes === null) return fillText(t('desktop.download.progress.downloaded'), { downloaded });
  const total = formatByteCount(task.totalBytes, locale);
  return fillText(t('desktop.download.progress.bytes'), { downloaded, total });
}

export function formatTaskDate(time: string, locale: string) {
  const date = new Date(time);
  // Without this check, an unreadable time would be shown as "Invalid Date".
  if (Number.isNaN(date.getTime())) return '';
  return date.toLocaleString(locale, { dateStyle: 'medium', timeStyle: 'short' });
}

export function statusLabel(task: DownloadTask, t: Translator) {
  // An error code wins over the status, whatever the status is.
  if (task.errorCode) return t(resolveDownloadErrorKey(task.errorCode));
  if (task.status === 'recording') return t('desktop.recording.status.recording');
  return t(`desktop.download.status.${task.status}`);
}
