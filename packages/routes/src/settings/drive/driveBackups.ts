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
import { type DriveModal, type DriveState, describeFailure, initialDriveState, signedOut } from './state';
import { formatDriveStatus } from './statusText';

const driveBackupToastKey = 'settings-drive-backup-progress';
const driveImportToastKey = 'settings-drive-import-progress';
const toastDurationsMs = { stage: 10_000, complete: 2400, failure: 3200 };

export interface DriveBackupsServices extends AccountServices {
  /**
   * While `busyAction` is set in this store, no Drive operation starts. A restore sets it too, so that no
   * provider action starts during the restore.
   */
  readonly providers: Store<ProvidersState>;
  create(name: string, report: ReportStage): Promise<void>;
  restore(fileId: string, report: ReportStage): Promise<void>;
  remove(fileId: string): Promise<void>;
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
      pushAppToast({
        key: isBackupStage(stage) ? driveBackupToastKey : driveImportToastKey,
        message: `${formatDriveStatus(status, t)} (${status.current}/${status.total})`,
        tone: status.complete ? 'success' : 'info',
        durationMs: toastDurationsMs[status.complete ? 'complete' : 'stage'],
      });
    };

  async function restore(fileId: string, t: Translator) {
    updateStore(providers, { busyAction: 'restore' });
    try {
      await services.restore(fileId, reportDriveSyncProgress(t));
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
      if (!state.get().driveBusy) change({ driveSyncProgress: null });
      void account.refreshDriveState();
      return () => {
        logDriveSyncFocus('drivePanelOpen:false:clear-pairing-state');
        stop();
        change({ isPanelOpen: false, driveModal: null });
      };
    },

    openDriveModal: (driveModal: DriveModal) => change({ driveModal, driveError: null }),

    /** Closes only the dialog. The operation that was started in it goes on. */
    closeDriveModal: () => change({ driveModal: null }),

    /** Runs the operation of the open dialog. After a failure, the dialog stays open for another try. */
    async confirm(t: Translator, backupName = '') {
      const { driveModal: modal, driveBusy } = state.get();
      if (!modal || driveBusy || providers.get().busyAction) return;
      change({ driveBusy: true, driveError: null, driveSyncProgress: null });
      try {
        if (modal.kind === 'create') await services.create(backupName, reportDriveSyncProgress(t));
        else if (modal.kind === 'import') await restore(modal.target.id, t);
        else await services.remove(modal.target.id);
      } catch (error) {
        return reportFailure(modal, error, t);
      } finally {
        change({ driveBusy: false });
      }
      if (state.get().driveModal === modal) change({ driveModal: null });
      if (modal.kind !== 'import' && state.get().isPanelOpen) await account.refreshDriveState();
    },
  };
}

export type DriveBackups = ReturnType<typeof createDriveBackups>;
