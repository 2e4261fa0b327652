export { createBackup } from './createBackup';
export { buildDefaultBackupName } from './document/backupName';
export { createDriveClient, type DriveBackupItem, type DriveClient } from './drive/client';
export { DriveAuthError } from './drive/errors';
export {
  createDrivePairingSession,
  type DrivePairingSession,
  getDrivePairingStatus,
  isPairingOpen,
} from './drive/pairing';
export { clearDriveAuth, ensureDriveAuthToken, persistDriveTokensFromPairing } from './drive/tokens';
export { logDriveSyncFocus } from './log';
export {
  type CatalogDetail,
  catalogStageLabels,
  type DriveSyncProgress,
  isBackupStage,
  type ReportStage,
  resolveDriveSyncProgress,
} from './progress';
export { restoreBackup } from './restoreBackup';
