import {
  clearDriveAuth,
  createDrivePairingSession,
  DriveAuthError,
  type DriveClient,
  type DrivePairingSession,
  ensureDriveAuthToken,
  getDrivePairingStatus,
  isPairingOpen,
  logDriveSyncFocus,
  persistDriveTokensFromPairing,
} from '@qelvo/backup';
import type { Translator } from '@qelvo/i18n';
import type { StorageAdapter } from '@qelvo/library';
import { openExternalUrl, resolveApiBase, type Store, updateStore } from '@qelvo/shell';
import { type DriveState, describeFailure, signedOut } from './state';

export const drivePairingPollMs = 7000;

export interface AccountServices {
  readonly storage: StorageAdapter;
  readonly drive: Pick<DriveClient, 'listDriveBackups' | 'getDriveAccountEmail'>;
  /** The URL of Qelvo's web service, or an empty text when the app has none. */
  readonly apiBaseUrl: string;
}

/** Signs in and out, and lists the account's backups. */
export function createDriveAccount(
  state: Store<DriveState>,
  { storage, drive, apiBaseUrl }: AccountServices,
) {
  const change = (changes: Partial<DriveState>) => updateStore(state, changes);
  const baseUrl = resolveApiBase(apiBaseUrl);
  let latest = new AbortController();

  /** A new task aborts the previous one. Tasks check `signal` after each wait, so late answers do nothing. */
  async function runLatest(name: string, task: (signal: AbortSignal) => Promise<void>) {
    latest.abort();
    latest = new AbortController();
    const { signal } = latest;
    logDriveSyncFocus(`${name}:start`, { state: state.get().driveAuthState });
    try {
      await task(signal);
    } catch (error) {
      if (signal.aborted) return;
      logDriveSyncFocus(`${name}:error`, { message: describeFailure(error) });
      const isAuthError = error instanceof DriveAuthError;
      if (isAuthError || state.get().driveAuthState !== 'signed-in') change(signedOut);
      if (!isAuthError) change({ driveError: describeFailure(error) });
    }
  }

  async function loadDriveBackupsAndAccount(signal: AbortSignal) {
    await ensureDriveAuthToken(storage);
    signal.throwIfAborted();
    change({ driveAuthState: 'signed-in', drivePairing: null });
    const [driveBackups, driveAccountEmail] = await Promise.all([
      drive.listDriveBackups(),
      drive.getDriveAccountEmail(),
    ]);
    signal.throwIfAborted();
    change({ driveBackups, driveAccountEmail });
  }

  /** Polls the service until the person has allowed or denied the sign-in. */
  async function pollPairingUntilCompleted({ pairingId }: DrivePairingSession, signal: AbortSignal) {
    for (;;) {
      signal.throwIfAborted();
      const pairing = await getDrivePairingStatus({ baseUrl, pairingId });
      signal.throwIfAborted();
      logDriveSyncFocus('drive-pairing-poll:status', { status: String(pairing.status) });
      if (!isPairingOpen(pairing)) return pairing;
      await new Promise((resolve) => setTimeout(resolve, drivePairingPollMs));
    }
  }

  async function signIn(signal: AbortSignal) {
    const drivePairing = await createDrivePairingSession({ baseUrl });
    signal.throwIfAborted();
    logDriveSyncFocus('startDrivePairing:session-created');
    change({ drivePairing });
    openExternalUrl(drivePairing.pairUrl);
    // After a denied sign-in no token is stored. `loadDriveBackupsAndAccount` then fails, and the state
    // becomes "signed-out".
    await persistDriveTokensFromPairing(storage, await pollPairingUntilCompleted(drivePairing, signal));
    await loadDriveBackupsAndAccount(signal);
  }

  return {
    refreshDriveState() {
      change({ driveError: null });
      return runLatest('refreshDriveState', loadDriveBackupsAndAccount);
    },

    async startDrivePairing(t: Translator) {
      if (state.get().driveAuthState !== 'signed-out') return;
      if (apiBaseUrl === '') return change({ driveError: t('tv.shell.service.notSetUp') });
      change({ driveAuthState: 'pairing', driveError: null });
      await runLatest('startDrivePairing', signIn);
    },

    /** Cancels a sign-in that isn't completed yet, and the loading of the backups. */
    stop() {
      latest.abort();
      if (state.get().driveAuthState === 'pairing') change(signedOut);
    },

    /** Signs out on this computer only: the token stays valid. */
    handleDriveDisconnect: () =>
      runLatest('handleDriveDisconnect', async () => {
        await clearDriveAuth(storage);
        change({ ...signedOut, driveError: null });
      }),
  };
}
