import {
  DriveAuthError,
  isBackupStage,
  logDriveSyncFocus,
  type ReportStage,
  resolveDriveSyncProgress,
} from '@qelvo/backup';
import type { Translator } from '@qelvo/i18n';
import { createStore, pushAppToast, type Store, updateStore } from '@qelvo/shell';
import type { ProvidersState } from '../../providers/providersState';
import { type AccountServices, createDriveAccount } from './account';
import {
  type DriveModal,
  type DriveState,
  type DriveStatus,
  describeFailure,
  initialDriveState,
  signedOut,
} from './state';
import { formatDriveStatus } from './statusText';

const driveBackupToastKey = 'settings-drive-backup-progress';
const driveImportToastKey = 'settings-drive-import-progress';
const toastDurationsMs = { stage: 10_000, complete: 2400, failure: 3200, cancelled: 0 };

export interface DriveBackupsServices extends AccountServices {
  /**
   * While `busyAction` is set in this store, no Drive operation starts. A restore sets it too, so that no
   * provider action starts during the restore.
   */
  readonly providers: Store<ProvidersState>;
  create(name: string, report: ReportStage, signal: AbortSignal): Promise<void>;
  restore(fileId: string, report: ReportStage, signal: AbortSignal): Promise<void>;
  remove(fileId: string): Promise<void>;
}

function showToast(status: DriveStatus, t: Translator, duration: keyof typeof toastDurationsMs) {
  pushAppToast({
    key: isBackupStage(status.stage) ? driveBackupToastKey : driveImportToastKey,
    message: `${formatDriveStatus(status, t)} (${status.current}/${status.total})`,
    tone: status.complete ? 'success' : 'info',
    durationMs: toastDurationsMs[duration],
  });
}

/**
 * The state and operations of the Drive panel. Only one operation runs at a time, even if the panel was
 * closed and opened again.
 */
export function createDriveBackups(services: DriveBackupsServices) {
  const { providers } = services;
  const state = createStore(initialDriveState);
  const change = (changes: Partial<DriveState>) => updateStore(state, changes);
  const { stop, ...account } = createDriveAccount(state, services);

  const reportDriveSyncProgress =
    (t: Translator): ReportStage =>
    (stage, detail) => {
      const status = { ...resolveDriveSyncProgress(stage), detail };
      change({ driveSyncProgress: status });
      showToast(status, t, status.complete ? 'complete' : 'stage');
    };

  /** After a cancel, the toast that shows the progress must not stay for its whole time. */
  function endProgress(t: Translator) {
    const { driveSyncProgress } = state.get();
    if (driveSyncProgress) showToast(driveSyncProgress, t, 'cancelled');
    change({ driveSyncProgress: null });
  }

  async function restore(fileId: string, t: Translator, signal: AbortSignal) {
    updateStore(providers, { busyAction: 'restore' });
    try {
      await services.restore(fileId, reportDriveSyncProgress(t), signal);
    } finally {
      updateStore(providers, { busyAction: null });
    }
  }

  function reportFailure({ kind }: DriveModal, error: unknown, t: Translator) {
    const message = describeFailure(error) || t('backup.restore');
    const { isPanelOpen, driveSyncProgress } = state.get();
    change({ ...(error instanceof DriveAuthError && signedOut), driveError: message });
    // If the panel is open, it already shows the error. But a toast that still shows the progress must be
    // replaced.
    if (kind !== 'import' && isPanelOpen && !driveSyncProgress) return;
    const key = kind === 'import' ? driveImportToastKey : driveBackupToastKey;
    pushAppToast({ key, message, tone: 'error', durationMs: toastDurationsMs.failure });
  }

  return {
    state,
    providers,
    ...account,

    /** Call this when the panel opens, and call the returned function when the panel closes. */
    bootDriveStateWhenOpened(): () => void {
      change({ isPanelOpen: true });
      if (!state.get().driveOperation) change({ driveSyncProgress: null });
      void account.refreshDriveState();
      return () => {
        logDriveSyncFocus('drivePanelOpen:false:clear-pairing-state');
        stop();
        change({ isPanelOpen: false, driveModal: null });
      };
    },

    /** While an operation runs, opens its dialog instead, where it can be cancelled. */
    openDriveModal: (driveModal: DriveModal) =>
      change({ driveModal: state.get().driveOperation?.modal ?? driveModal, driveError: null }),

    /** Also cancels the operation that was started in the dialog, unless it is too late for that. */
    closeDriveModal() {
      const { driveOperation, driveSyncProgress } = state.get();
      if (driveSyncProgress?.isCancellable) driveOperation?.controller.abort();
      change({ driveModal: null });
    },

    /** Runs the operation of the open dialog. After a failure, the dialog stays open for another try. */
    async confirm(t: Translator, backupName = '') {
      const { driveModal: modal, driveOperation } = state.get();
      if (!modal || driveOperation || providers.get().busyAction) return;
      const controller = new AbortController();
      const { signal } = controller;
      change({ driveOperation: { modal, controller }, driveError: null, driveSyncProgress: null });
      try {
        if (modal.kind === 'create') await services.create(backupName, reportDriveSyncProgress(t), signal);
        else if (modal.kind === 'import') await restore(modal.target.id, t, signal);
        else await services.remove(modal.target.id);
      } catch (error) {
        return signal.aborted ? endProgress(t) : reportFailure(modal, error, t);
      } finally {
        change({ driveOperation: null });
      }
      if (state.get().driveModal === modal) change({ driveModal: null });
      if (modal.kind !== 'import' && state.get().isPanelOpen) await account.refreshDriveState();
    },
  };
}

export type DriveBackups = ReturnType<typeof createDriveBackups>;
