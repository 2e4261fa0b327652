/*
 * Draws the signed-in view from the Drive state and passes clicks back to `drive`. Refreshing and
 * signing out start at once. Creating, restoring and deleting only open a modal by setting its
 * kind, and for the last two also the chosen backup; the work begins when `DriveDialog` is
 * confirmed.
 */
import { fillText } from '@qelvo/i18n';
import { useStore } from '@qelvo/shell';
import { BackupRow } from './BackupRow';
import type { DrivePanelProps } from './DriveDialog';
import { panelButton } from './panelKeys';

/** Shown in the Drive panel after the sign-in: the buttons, the email address and the backups. */
export function BackupList({ drive, t }: Pick<DrivePanelProps, 'drive' | 't'>) {
  // `driveBackups` can still be missing while the account is loading. Neither the "no backups"
  // note nor a row appears then, because the note needs a loaded list of length 0.
  const { driveBackups, driveAccountEmail, driveOperation } = useStore(drive.state, (state) => state);
  // All three buttons are disabled together while an operation runs. If one of them had the focus,
  // `DrivePanel` moves it to its Back button.
  const button = { ...panelButton, disabled: driveOperation !== null };
  return (
    <>
      <div className="app-shell__settings-buttons">
        <button
          {...button}
          className="tv-button tv-button--primary"
          onClick={() => drive.openDriveModal({ kind: 'create' })}
        >
          {t('backup.create')}
        </button>
        <button {...button} className="tv-button" onClick={drive.refreshDriveState}>
          {t('backup.gdrive.refresh')}
        </button>
        <button {...button} className="tv-button tv-button--danger" onClick={drive.handleDriveDisconnect}>
          {t('tv.shell.access.action.logout')}
        </button>
      </div>
      {driveAccountEmail && (
        <p className="tv-note">{fillText(t('backup.gdrive.signedInAs'), [driveAccountEmail])}</p>
      )}
      <h3>{t('backup.available')}</h3>
      {driveBackups?.length === 0 && <p className="tv-note">{t('backup.gdrive.noBackups')}</p>}
      <ul className="app-shell__drive-list">
        {driveBackups?.map((target, index) => (
          <BackupRow
            key={target.id}
            backup={target}
            index={index}
            t={t}
            onRestore={() => drive.openDriveModal({ kind: 'import', target })}
            onDelete={() => drive.openDriveModal({ kind: 'delete', target })}
          />
        ))}
      </ul>
    </>
  );
}
