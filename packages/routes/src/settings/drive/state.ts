import type { CatalogDetail, DriveBackupItem, DrivePairingSession, DriveSyncProgress } from '@qelvo/backup';

export type DriveModal =
  { readonly kind: 'create' } | { readonly kind: 'import' | 'delete'; readonly target: DriveBackupItem };

/** A backup, a restore or a deletion that is running. */
export interface DriveOperation {
  /** The dialog in which it was started. */
  readonly modal: DriveModal;
  readonly controller: AbortController;
}

export interface DriveStatus extends DriveSyncProgress {
  readonly detail?: CatalogDetail;
}

export interface DriveState {
  readonly isPanelOpen: boolean;
  readonly driveAuthState: 'checking' | 'signed-out' | 'pairing' | 'signed-in';
  /**
   * The sign-in that the person must confirm in the browser while `driveAuthState` is "pairing". Null until
   * the web service has created it.
   */
  readonly drivePairing: DrivePairingSession | null;
  /** Null until the backups have been listed. */
  readonly driveBackups: readonly DriveBackupItem[] | null;
  readonly driveAccountEmail: string | null;
  /** The progress of the latest backup or restore. */
  readonly driveSyncProgress: DriveStatus | null;
  readonly driveError: string | null;
  readonly driveOperation: DriveOperation | null;
  readonly driveModal: DriveModal | null;
}

export const signedOut = {
  driveAuthState: 'signed-out',
  drivePairing: null,
  driveBackups: null,
  driveAccountEmail: null,
  driveSyncProgress: null,
} as const satisfies Partial<DriveState>;

export const initialDriveState: DriveState = {
  ...signedOut,
  isPanelOpen: false,
  driveAuthState: 'checking',
  driveError: null,
  driveOperation: null,
  driveModal: null,
};

export const describeFailure = (error: unknown): string =>
  error instanceof Error ? error.message : String(error);
