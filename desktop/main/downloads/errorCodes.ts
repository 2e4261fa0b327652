import type { DownloadErrorCode } from '@qelvo/bridge';

/** Ends a transfer with a code of its own. */
export class DownloadError extends Error {
  readonly errorCode: DownloadErrorCode;

  constructor(errorCode: DownloadErrorCode) {
    super(errorCode);
    this.errorCode = errorCode;
  }
}

const codesBySystemError: Readonly<Record<string, DownloadErrorCode>> = {
  ENOSPC: 'disk-full',
  EACCES: 'destination-unavailable',
  EPERM: 'destination-unavailable',
  ENOENT: 'destination-unavailable',
};

export function resolveDownloadErrorCode(error: unknown): DownloadErrorCode {
  if (error instanceof DownloadError) return error.errorCode;
  return codesBySystemError[(error as NodeJS.ErrnoException)?.code ?? ''] ?? 'network';
}
