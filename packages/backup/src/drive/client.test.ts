/*
 * Runs the Drive client against the local server that `startLab` provides, from the sign-in to the
 * deletion of a backup. Before each test, a new server, an empty storage and a completed pairing
 * are set up, so every test starts signed in but with no folder id stored. The tests then make the
 * server give faulty answers, and check both the error that comes out and what is left in the
 * storage.
 */
import { answerSignInPage, type Lab, startLab } from '@qelvo/lab';
import { createMemoryStorageAdapter, type StorageAdapter } from '@qelvo/library';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { createDriveClient, type DriveClient } from './client';
import { createDrivePairingSession, getDrivePairingStatus } from './pairing';
import {
  driveStorageKeys,
  ensureDriveAuthToken,
  persistDriveTokensFromPairing,
  resolveTokenExpiryMs,
} from './tokens';

let lab: Lab;
let storage: StorageAdapter;
let drive: DriveClient;

beforeEach(async () => {
  lab = await startLab({ items: 10 });
  storage = createMemoryStorageAdapter();
  // The slash at the end is on purpose: the client must trim it before it appends its paths.
  drive = createDriveClient({ storage, baseUrl: `${lab.baseUrl}/` });
  const { pairingId, pairUrl } = await createDrivePairingSession(lab);
  // The page must be answered before the status is read. Tokens are stored only from a completed
  // pairing, so in the other order the tests would start signed out.
  await answerSignInPage(pairUrl);
  await persistDriveTokensFromPairing(storage, await getDrivePairingStatus({ ...lab, pairingId }));
});
afterEach(async () => {
  vi.useRealTimers();
  await lab.close();
});

/**
 * The "ü" shows whether text outside ASCII survives the upload and the download unchanged.
 */
const upload = (backupName: string) =>
  drive.uploadDriveBackup({
    backupName,
    backupJson: `{"name":"${backupName} ü"}`,
    properties: { assets: '12' },
  });

it('uploads into one folder, lists all pages newest first, downloads and deletes', async () => {
  // Only `Date` is faked. The real timers keep running, so requests and their timeouts work as
  // usual.
  vi.useFakeTimers({ toFake: ['Date'] });
  // Both calls need the folder while no id is stored. They must share one lookup, which the count
  // of "backups" folders at the end confirms.
  const [first] = await Promise.all([upload('0'), drive.listDriveBackups()]);
  for (const name of '1234567') {
    vi.advanceTimersByTime(1000);
    await upload(name);
  }
  expect(await drive.downloadDriveBackup(first.id, new AbortController().signal)).toBe('{"name":"0 ü"}');
  await drive.deleteDriveBackup(first.id);

  // After a new sign-in, the folder's id is no longer stored. The folder must be found again, not created
  // again.
  await storage.removeItem(driveStorageKeys.backupsFolderId);
  const backups = await drive.listDriveBackups();
  // Backup 0 was deleted, and each later one was uploaded a second after the one before, so newest
  // first reads 7 down to 1.
  expect(backups.map(({ name }) => name).join('')).toBe('7654321');
  expect(backups[0]?.properties).toEqual({ assets: '12' });
  expect(lab.driveFiles.filter(({ name }) => name === 'backups')).toHaveLength(1);
  expect(await drive.getDriveAccountEmail()).toBe('runa.b@mail.example');
});

it.each([
  [{ kind: 'status', value: 401 }, 'DriveAuthError', 'Drive authentication is no longer valid.'],
  [{ kind: 'status', value: 403 }, 'DriveAuthError', 'Drive authentication is no longer valid.'],
  [{ kind: 'drive-full' }, 'DriveApiError', 'There is no room left on this Drive.'],
  [{ kind: 'rate-limit' }, 'DriveApiError', 'Too many requests.'],
  [{ kind: 'status', value: 500 }, 'DriveApiError', 'Drive request failed (500).'],
  [{ kind: 'page' }, 'Error', 'Drive returned an unreadable JSON payload.'],
  [{ kind: 'says', value: '{}' }, 'Error', 'Drive upload did not return an id.'],
] as const)(
  'meets %o with a %s, and signs out only where the token is refused',
  async (fault, name, message) => {
    lab.faults.set({ ...fault, path: '/upload' });
    await expect(upload('a')).rejects.toMatchObject({ name, message });
    // The four keys are the access token, the empty refresh token, the expiry and the folder id,
    // which the upload stores before it sends the file. A refused token clears them all, while
    // other errors leave the sign-in alone.
    expect(await storage.listKeys()).toHaveLength(name === 'DriveAuthError' ? 0 : 4);
  },
);

it.each(['{"error":"Too many requests"}', '{"error":{"message":"Too many requests"}}'])(
  'takes the answer %s neither for an empty Drive nor for a deletion',
  async (value) => {
    const { id } = await upload('a');
    lab.faults.set({ kind: 'says', value, path: '/drive' });
    await expect(drive.listDriveBackups()).rejects.toThrow('Too many requests');
    await expect(drive.deleteDriveBackup(id)).rejects.toThrow('Too many requests');
  },
);

it('drops listed entries that lack a field, and properties that are no texts', async () => {
  // This first call stores the folder id. The answer set below then meets the request for the
  // backups and not the search for the folder.
  await drive.listDriveBackups();
  const files = [
    null,
    { id: 'a', name: 'a' },
    { id: 'b', name: 'b', createdTime: '?', properties: { assets: 1 } },
  ];
  lab.faults.set({ kind: 'says', value: JSON.stringify({ files }) });
  expect(await drive.listDriveBackups()).toEqual([{ id: 'b', name: 'b', createdTime: '?', properties: {} }]);
});

it('keeps no refresh token, and signs out when the token has run out', async () => {
  expect(await storage.getItem(driveStorageKeys.refreshToken)).toBe('');
  const expiry = Number(await storage.getItem(driveStorageKeys.tokenExpiry));
  // A token counts as expired at the very millisecond of its expiry. The refusal also clears the
  // storage, so the next call finds no token and reports that a sign-in is required.
  await expect(ensureDriveAuthToken(storage, expiry)).rejects.toThrow('Drive token expired.');
  await expect(drive.listDriveBackups()).rejects.toThrow('Drive authentication is required.');
});

// With the clock at 1000 ms, a later `expiresAt` wins over `expiresIn`. One in the past is
// ignored, and 120.9 seconds are rounded down: 1000 + 120 × 1000 = 121000. The text "120" is no
// number, so the default of 3600 seconds gives 3601000.
it.each([
  [{ expiresAt: '1970-01-01T00:01:00Z', expiresIn: 120 }, 60_000],
  [{ expiresAt: '1970-01-01T00:00:00Z', expiresIn: 120.9 }, 121_000],
  [{ expiresIn: '120' }, 3_601_000],
])('a token with %o runs out at %i', (pairing, expiry) => {
  expect(resolveTokenExpiryMs(pairing, 1000)).toBe(expiry);
});
