/*
 * Keeps the Google Drive sign-in in the storage and decides whether it still holds. A completed
 * pairing writes the token and its expiry, and each authorized request asks for the token here
 * before it is sent. A missing or expired token clears the stored sign-in and throws, so callers
 * get either a token or a `DriveAuthError`.
 */
import type { StorageAdapter } from '@qelvo/library';
import { DriveAuthError } from './errors';
import type { DrivePairingStatus } from './pairing';
import { isFilledText } from './send';

export const driveStorageKeys = {
  accessToken: 'google_drive_access_token',
  refreshToken: 'google_drive_refresh_token',
  tokenExpiry: 'google_drive_token_expiry',
  backupsFolderId: 'google_drive_backups_folder_id',
} as const;

const defaultTokenSeconds = 3600;

export function resolveTokenExpiryMs({ expiresAt, expiresIn }: DrivePairingStatus, now: number): number {
  const instant = typeof expiresAt === 'string' ? Date.parse(expiresAt) : Number.NaN;
  // A missing or unreadable date is NaN, and this comparison is then false, as it is for a date
  // that has passed. Both cases go on to `expiresIn`.
  if (instant > now) return instant;
  const isUsable = typeof expiresIn === 'number' && Number.isFinite(expiresIn) && expiresIn > 0;
  return now + (isUsable ? Math.floor(expiresIn) : defaultTokenSeconds) * 1000;
}

export async function persistDriveTokensFromPairing(
  storage: StorageAdapter,
  pairing: DrivePairingStatus,
  now = Date.now(),
): Promise<void> {
  // Answers of a pairing that is still open leave the storage as it is, so an earlier sign-in
  // survives them.
  if (pairing.status !== 'completed' || !isFilledText(pairing.accessToken)) return;
  // The stored folder id may belong to the account that was used before.
  await storage.removeItem(driveStorageKeys.backupsFolderId);
  await storage.setItem(driveStorageKeys.accessToken, pairing.accessToken);
  // The app never uses the refresh token. It is valid for ever, so it is safer not to store it.
  await storage.setItem(driveStorageKeys.refreshToken, '');
  await storage.setItem(driveStorageKeys.tokenExpiry, String(resolveTokenExpiryMs(pairing, now)));
}

async function readDriveTokens(storage: StorageAdapter) {
  const accessToken = await storage.getItem(driveStorageKeys.accessToken);
  const expiry = Number(await storage.getItem(driveStorageKeys.tokenExpiry));
  // A token without a usable expiry counts as no sign-in. A missing expiry becomes 0 through
  // `Number(null)`, which the last check rejects.
  return accessToken && Number.isFinite(expiry) && expiry > 0
    ? { accessToken, expiresAtMs: Math.floor(expiry) }
    : null;
}

export async function clearDriveAuth(storage: StorageAdapter): Promise<void> {
  // Goes through `driveStorageKeys`, so a key added there is deleted at sign-out as well.
  for (const key of Object.values(driveStorageKeys)) await storage.removeItem(key);
}

/** Deletes the stored sign-in, then throws a `DriveAuthError` with the reason. */
export async function refuseDriveAuth(storage: StorageAdapter, reason: string): Promise<never> {
  await clearDriveAuth(storage);
  throw new DriveAuthError(reason);
}

export async function ensureDriveAuthToken(storage: StorageAdapter, now = Date.now()): Promise<string> {
  const tokens = await readDriveTokens(storage);
  if (!tokens) return refuseDriveAuth(storage, 'Drive authentication is required.');
  if (now >= tokens.expiresAtMs)
    return refuseDriveAuth(storage, 'Drive token expired. Please sign in again.');
  return tokens.accessToken;
}
