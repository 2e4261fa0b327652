/*
 * Asks for confirmation before a backup is created, restored or deleted, and stays to show
 * progress and errors while the operation runs. The kind of the modal decides the texts, the tone,
 * whether there is a name field and whether the PIN is needed. Confirming hands over to
 * `drive.confirm`; the results come back through the Drive state, which this dialog reads on each
 * change.
 */
import { buildDefaultBackupName } from '@qelvo/backup';
import type { Translator } from '@qelvo/i18n';
import { ActionDialog, useStore } from '@qelvo/shell';
import { useState } from 'react';
import { ErrorNote } from '../ErrorNote';
import { DriveSyncStatus } from './DriveSyncStatus';
import type { DriveBackups } from './driveBackups';
import type { DriveModal } from './state';

export interface DrivePanelProps {
  readonly drive: DriveBackups;
  readonly t: Translator;
  /** Asks for the PIN if the parental lock is on. Resolves to true if the person may go on. */
  readonly ensureAccess: () => Promise<boolean>;
}

/**
 * Has no default case on purpose of type checking: with a further kind the result could be
 * undefined, and taking it apart in `DriveDialog` would no longer compile.
 */
function describeModal(modal: DriveModal, t: Translator) {
  switch (modal.kind) {
    case 'create':
      return {
        title: t('backup.create'),
        message: t('backup.googledrive.subtitle'),
        label: t('backup.create'),
      };
    case 'import':
      return {
        title: t('backup.confirmRestore.title'),
        message: t('backup.confirmRestore'),
        label: t('backup.restore'),
      };
    case 'delete': {
      // Title and button share one text, so the message carries the name of the backup to be
      // deleted.
      const label = t('tv.browse.delete.action.confirm');
      return { title: label, message: modal.target.name, label };
    }
  }
}

export function DriveDialog({
  modal,
  drive,
  t,
  ensureAccess,
}: DrivePanelProps & { readonly modal: DriveModal }) {
  // The function itself is passed, not its result. React calls it only for the first render, so
  // later renders don't overwrite what was typed.
  const [draftBackupName, setDraftBackupName] = useState(buildDefaultBackupName);
  const { driveOperation, driveError, driveSyncProgress } = useStore(drive.state, (state) => state);
  // While an operation runs, Cancel works only if the progress says so. Before there is any
  // progress, `!undefined` is true and Cancel is disabled.
  const isRunning = driveOperation !== null;
  // A busy provider action blocks only the start. Once the operation runs, the confirm button is
  // enabled again, and `confirm` ignores its clicks.
  const isProviderBusy = useStore(drive.providers, ({ busyAction }) => busyAction !== null);
  const { title, message, label } = describeModal(modal, t);

  // The running check comes first, so that a repeated click doesn't bring up the PIN dialog.
  // Deleting skips the PIN.
  async function confirm() {
    // Creating and restoring a backup need the PIN, because both could be ways around the parental lock.
    if (isRunning || (modal.kind !== 'delete' && !(await ensureAccess()))) return;
    // The draft name is passed for every kind, though only `create` lets the person edit it.
    await drive.confirm(t, draftBackupName);
  }

  return (
    <ActionDialog
      title={title}
      message={message}
      onCancel={drive.closeDriveModal}
      actions={[
        {
          label,
          tone: modal.kind === 'create' ? 'primary' : 'danger',
          isDisabled: isProviderBusy && !isRunning,
          onActivate: confirm,
        },
        {
          label: t('tv.browse.action.cancel'),
          isDisabled: isRunning && !driveSyncProgress?.isCancellable,
          onActivate: drive.closeDriveModal,
        },
      ]}
    >
      <div className="app-shell__drive-dialog">
        {modal.kind === 'create' && (
          <input
            className="tv-input"
            aria-label={title}
            value={draftBackupName}
            onChange={({ target }) => setDraftBackupName(target.value)}
          />
        )}
        {/* Restoring a large backup takes longer than a toast stays, so the progress is shown here too. */}
        {isRunning && driveSyncProgress && <DriveSyncStatus status={driveSyncProgress} t={t} />}
        <ErrorNote message={driveError} />
      </div>
    </ActionDialog>
  );
}
