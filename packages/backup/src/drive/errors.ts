/** The person must sign in again. The stored sign-in is gone already. */
export class DriveAuthError extends Error {
  override readonly name = 'DriveAuthError';
  readonly code = 'auth_required';
}

/** A request was answered with a failure that signing in again wouldn't mend. */
export class DriveApiError extends Error {
  override readonly name = 'DriveApiError';
  readonly status: number;

  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}
