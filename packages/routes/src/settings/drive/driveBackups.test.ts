// @vitest-environment happy-dom
import { DriveAuthError, type ReportStage } from '@qelvo/backup';
import { createMemoryStorageAdapter } from '@qelvo/library';
import { onAppEvent } from '@qelvo/shell';
import { settle, t } from '@qelvo/shell/testing';
import { afterEach, beforeEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { createProvidersState } from '../../providers/providersState';
import { drivePairingPollMs } from './account';
import { createDriveBackups } from './driveBackups';

const target = { id: 'file', name: 'Mine', createdTime: '', properties: {} };
const completed = { status: 'completed', accessToken: 'token' };

beforeEach(() => {
  vi.useFakeTimers();
  vi.spyOn(console, 'info').mockReturnValue();
});
afterEach(() => vi.useRealTimers());

async function openPanel(apiBaseUrl = 'https://service.example') {
  /** Each function answers one waiting request for the state of the sign-in. */
  const polls: ((answer: Response) => void)[] = [];
  vi.spyOn(window, 'open').mockReturnValue(null);
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (url) =>
    String(url).endsWith('/create')
      ? Response.json({ pairingId: 'id', pairUrl: 'https://service.example/pair' })
      : new Promise((resolve) => polls.push(resolve)),
  );
  const services = {
    apiBaseUrl,
    storage: createMemoryStorageAdapter(),
    providers: createProvidersState(),
    drive: { listDriveBackups: vi.fn(async () => [target]), getDriveAccountEmail: async () => 'a@b.example' },
    create: vi.fn(async (_: string, _report: ReportStage, _signal: AbortSignal) => {}),
    restore: vi.fn(async (_: string, _report: ReportStage, _signal: AbortSignal) => {}),
    remove: vi.fn(async () => {}),
  };
  const drive = createDriveBackups(services);
  const close = drive.bootDriveStateWhenOpened();
  await settle();
  void drive.startDrivePairing(t);
  await settle();
  async function answerPoll(answer: object, status = 200) {
    polls.shift()?.(Response.json(answer, { status }));
    await settle();
  }
  return { services, drive, close, polls, answerPoll };
}

describe('the sign-in', () => {
  it('polls one at a time until the pairing is completed', async () => {
    const { drive, polls, answerPoll } = await openPanel();
    await vi.advanceTimersByTimeAsync(3 * drivePairingPollMs);
    expect(polls).toHaveLength(1);
    await answerPoll({ status: 'waiting' });
    await vi.advanceTimersByTimeAsync(drivePairingPollMs);
    await answerPoll(completed);
    expect(drive.state.get()).toMatchObject({ driveAuthState: 'signed-in', driveBackups: [target] });
  });

  it('is not undone by the late answer to one that was given up', async () => {
    const { drive, close, polls, answerPoll } = await openPanel();
    close();
    drive.bootDriveStateWhenOpened();
    await settle();
    void drive.startDrivePairing(t);
    await settle();
    polls.reverse();
    await answerPoll(completed);
    await answerPoll({ status: 'expired' });
    expect(drive.state.get().driveAuthState).toBe('signed-in');
  });

  it.each([
    [{ status: 'denied' }, 200, null],
    [{ status: 'completed' }, 200, null],
    [{}, 500, 'Failed to read Drive pairing status.'],
  ])('ends on %o with the status %i', async (answer, status, driveError) => {
    const { drive, answerPoll } = await openPanel();
    await answerPoll(answer, status);
    expect(drive.state.get()).toMatchObject({ driveAuthState: 'signed-out', driveError });
  });

  it('asks nothing without a web service', async () => {
    const { drive } = await openPanel('');
    expect(drive.state.get().driveError).toBe(t('tv.shell.service.notSetUp'));
    expect(fetch).not.toHaveBeenCalled();
  });
});

describe('signed in', () => {
  async function signIn() {
    const panel = await openPanel();
    await panel.answerPoll(completed);
    return panel;
  }

  it('keeps the list when it cannot be read again, and forgets all at a logout', async () => {
    const { drive, services } = await signIn();
    services.drive.listDriveBackups.mockRejectedValueOnce(new Error('Offline.'));
    await drive.refreshDriveState();
    expect(drive.state.get()).toMatchObject({ driveBackups: [target], driveError: 'Offline.' });
    await drive.handleDriveDisconnect();
    expect(drive.state.get()).toMatchObject({
      driveAuthState: 'signed-out',
      driveBackups: null,
      driveError: null,
    });
    expect(await services.storage.listKeys()).toEqual([]);
  });

  it('runs one operation at a time, across visits and together with the providers', async () => {
    const { drive, services, close } = await signIn();
    const { providers, restore, remove } = services;
    let finish = () => {};
    restore.mockReturnValue(
      new Promise((resolve) => {
        finish = resolve;
      }),
    );
    drive.openDriveModal({ kind: 'import', target });
    providers.set({ ...providers.get(), busyAction: 'update' });
    await drive.confirm(t);
    expect(restore).not.toHaveBeenCalled();

    providers.set({ ...providers.get(), busyAction: null });
    const restoring = drive.confirm(t);
    expect(providers.get().busyAction).toBe('restore');
    close();
    drive.bootDriveStateWhenOpened();
    drive.openDriveModal({ kind: 'delete', target });
    await drive.confirm(t);
    expect(remove).not.toHaveBeenCalled();
    expect(drive.state.get().driveModal).toEqual({ kind: 'import', target });

    finish();
    await restoring;
    expect(providers.get().busyAction).toBeNull();
    expect(drive.state.get()).toMatchObject({ driveOperation: null, driveModal: null });
  });

  it.each([
    ['restore-decoding', true],
    ['restore-writing', false],
  ] as const)('closing the dialog at the stage "%s" cancels: %s', async (stage, isCancelled) => {
    const { drive, services } = await signIn();
    services.restore.mockImplementation(async (_, report, signal) => {
      report(stage);
      drive.closeDriveModal();
      signal.throwIfAborted();
      throw new Error('Broken.');
    });
    drive.openDriveModal({ kind: 'import', target });
    await drive.confirm(t);
    expect(drive.state.get()).toMatchObject(
      isCancelled ? { driveError: null, driveSyncProgress: null } : { driveError: 'Broken.' },
    );
  });

  it.each([new Error('No room.'), new DriveAuthError('Expired.')])(
    'puts the failure of a backup in the place of its progress: %s',
    async (error) => {
      const { drive, services } = await signIn();
      const toasts = new Map<unknown, unknown>();
      onTestFinished(onAppEvent('qelvo:toast', (toast) => toasts.set(toast?.key, toast?.message)));
      services.create.mockImplementation(async (_, report) => {
        report('backup-uploading');
        throw error;
      });
      drive.openDriveModal({ kind: 'create' });
      await drive.confirm(t);
      expect([...toasts.values()]).toEqual([error.message]);
    },
  );

  it('tells how a restore goes and why it failed, and leaves its dialog open', async () => {
    const { drive, services } = await signIn();
    const toasts: unknown[] = [];
    onTestFinished(onAppEvent('qelvo:toast', (toast) => toasts.push(toast?.message)));
    services.restore.mockImplementation(async (_, report) => {
      report('restore-catalog');
      report('restore-catalog', { providerName: 'North', stage: 'fetching-live-categories' });
      report('restore-catalog', { providerName: 'North', stage: 'saving-library' });
      throw new DriveAuthError('Expired.');
    });
    drive.openDriveModal({ kind: 'import', target });
    await drive.confirm(t);
    expect(toasts).toEqual([
      'Re-importing Google Drive… (5/7)',
      'Re-importing Live TV… (5/7)',
      'Re-importing North… (5/7)',
      'Expired.',
    ]);
    expect(drive.state.get()).toMatchObject({
      driveAuthState: 'signed-out',
      driveError: 'Expired.',
      driveModal: { target },
    });
  });
});
