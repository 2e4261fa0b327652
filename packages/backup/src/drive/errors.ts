/** Thrown when the person must sign in to Google Drive again. The stored tokens are already deleted. */
export class DriveAuthError extends Error {
  override readonly name = 'DriveAuthError';
  readonly code = 'auth_required';
}

/** Thrown when a request fails for a reason that a new sign-in to Google Drive would not solve. */
export class DriveApiError extends Error {
  override readonly name = 'DriveApiError';
  readonly status: number;

  constructor(status: number, message: string) {
    super(message);
    this.status = status;
  }
}
