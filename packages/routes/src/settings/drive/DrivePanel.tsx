/*
 * Puts together the Google Drive panel and keeps the keyboard focus inside it. The sign-in state
 * picks the content: the backups when signed in, nothing while checking, and the sign-in button
 * otherwise. An open modal adds the dialog, which then shows progress and errors in place of the
 * panel, so that they don't appear twice. Leaving goes through the route, not through state of
 * this component.
 */
import { logDriveSyncFocus } from '@qelvo/backup';
import { hasActionModalOverlayOpen, isFocusLost, TvIcon, useStore } from '@qelvo/shell';
import { useEffect, useRef } from 'react';
import { ErrorNote } from '../ErrorNote';
import { BackupList } from './BackupList';
import { DriveDialog, type DrivePanelProps } from './DriveDialog';
import { DriveSignIn } from './DriveSignIn';
import { DriveSyncStatus } from './DriveSyncStatus';
import { handleDrivePanelKeyDown } from './panelKeys';
import { navigateToDrivePanel } from './panelRoute';

export function DrivePanel(props: DrivePanelProps) {
  const { drive, t } = props;
  const { driveAuthState, driveSyncProgress, driveError, driveModal } = useStore(
    drive.state,
    (state) => state,
  );
  const backRef = useRef<HTMLButtonElement>(null);
  // Also passed to the key handler, which has to know which of the two layouts is on screen.
  const isExpanded = driveAuthState === 'signed-in';

  useEffect(() => {
    // Runs once per opening, as long as `drive` stays the same object. A render caused by a state
    // change therefore doesn't take the focus back to this button.
    backRef.current?.focus();
    // What this call returns becomes the effect's cleanup, so React runs it when the panel closes.
    return drive.bootDriveStateWhenOpened();
  }, [drive]);

  // After every render, focuses the Back button if the focused control is gone or disabled. Waits for the
  // next frame, because a closing dialog returns the focus by itself.
  useEffect(() => {
    const frame = requestAnimationFrame(() => {
      // With a dialog open the focus is left alone, since the Back button lies behind it.
      if (!isFocusLost() || hasActionModalOverlayOpen()) return;
      logDriveSyncFocus('focusDrivePanelTarget:first-node', { state: driveAuthState });
      backRef.current?.focus();
    });
    // Each render cancels the check of the previous one, so at most one is waiting, and none runs
    // after the panel has closed.
    return () => cancelAnimationFrame(frame);
  });

  return (
    <>
      <section
        className={`app-shell__drive app-shell__drive--${isExpanded ? 'expanded' : 'compact tv-panel'}`}
        aria-label={t('backup.gdrive.title')}
        onKeyDown={(event) => handleDrivePanelKeyDown(event, isExpanded)}
      >
        <button
          type="button"
          data-drive-focusable="true"
          ref={backRef}
          className="app-shell__drive-back"
          onClick={() => navigateToDrivePanel(false)}
        >
          <TvIcon name="arrow-left" />
          {t('sidebar.tools.globalSettings')}
        </button>
        <header className="app-shell__drive-header">
          <span className="app-shell__settings-icon">
            <TvIcon name="cloud" />
          </span>
          <h2>{t('backup.gdrive.title')}</h2>
          <p>{t('backup.googledrive.subtitle')}</p>
        </header>
        {isExpanded && <BackupList drive={drive} t={t} />}
        {!isExpanded && driveAuthState !== 'checking' && <DriveSignIn drive={drive} t={t} />}
        {driveSyncProgress && !driveModal && <DriveSyncStatus status={driveSyncProgress} t={t} />}
        <ErrorNote message={driveModal ? null : driveError} />
      </section>
      {driveModal && <DriveDialog {...props} modal={driveModal} />}
    </>
  );
}
