import type { DownloadErrorCode } from '@qelvo/bridge';

/** Thrown to end a transfer. `errorCode` becomes the error code of the task. */
export class DownloadError extends Error {
  readonly errorCode: DownloadErrorCode;

  constructor(errorCode: DownloadErrorCode) {
    super(errorCode);
    this.errorCode = errorCode;
  }
}

/**
 * Thrown when the provider doesn't send the film because all of the account's connections are in use. It may
 * send the film soon, because a provider counts a viewer for some seconds after they left.
 */
export class ConnectionsInUseError extends DownloadError {
  constructor() {
    super('http');
  }
}

/**
 * Thrown when an answer shows that the partial file can't be continued, or that it can after all. Only the next
 * try asks accordingly, because a provider may still count the request that has just ended.
 */
export class PartialFileError extends DownloadError {
  readonly isUsable: boolean;

  constructor(isUsable: boolean) {
    super('http');
    this.isUsable = isUsable;
  }
}

const codesBySystemError: Readonly<Record<string, DownloadErrorCode>> = {
  ENOSPC: 'disk-full',
  EDQUOT: 'disk-full',
  EACCES: 'destination-unavailable',
  EPERM: 'destination-unavailable',
  EROFS: 'destination-unavailable',
  ENOENT: 'destination-unavailable',
  // A file lies where the download folder should be.
  ENOTDIR: 'destination-unavailable',
  EEXIST: 'destination-unavailable',
  // Errors of a failed write have no `path`, so without these entries they would count as network errors.
  EIO: 'file-operation',
  EFBIG: 'file-operation',
};

export function resolveDownloadErrorCode(error: unknown): DownloadErrorCode {
  if (error instanceof DownloadError) return error.errorCode;
  const { code = '', path } = (error ?? {}) as NodeJS.ErrnoException;
  return codesBySystemError[code] ?? (path ? 'file-operation' : 'network');
}
