import type { DownloadErrorCode } from '@qelvo/bridge';
import type { MessageKey } from '@qelvo/i18n';

const messageKeys: Record<DownloadErrorCode, MessageKey> = {
  'invalid-input': 'desktop.download.error.invalid-input',
  'unsupported-format': 'desktop.download.error.unsupported-format',
  network: 'desktop.download.error.network',
  http: 'desktop.download.error.http',
  'disk-full': 'desktop.download.error.disk-full',
  'destination-unavailable': 'desktop.download.error.destination-unavailable',
  'missing-file': 'desktop.download.error.missing-file',
  'file-operation': 'desktop.download.error.file-operation',
  'recording-unavailable': 'desktop.recording.error.unavailable',
  'recording-failed': 'desktop.recording.error.failed',
  'recording-incomplete': 'desktop.recording.error.incomplete',
  'secure-storage-unavailable': 'desktop.download.error.secure-storage-unavailable',
};

export const resolveDownloadErrorKey = (code: string) =>
  Object.hasOwn(messageKeys, code)
    ? messageKeys[code as DownloadErrorCode]
    : 'desktop.download.error.unknown';
