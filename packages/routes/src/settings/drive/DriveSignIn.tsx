import { logDriveSyncFocus } from '@qelvo/backup';
import { openExternalUrl, TvIcon, useStore } from '@qelvo/shell';
import type { DrivePanelProps } from './DriveDialog';
import { panelButton } from './panelKeys';

/**
 * The first click starts the sign-in, and later clicks open its page in the browser again. The same button
 * does both, so that it keeps the focus.
 */
export function DriveSignIn({ drive, t }: Pick<DrivePanelProps, 'drive' | 't'>) {
  const { driveAuthState, drivePairing } = useStore(drive.state, (state) => state);

  function signIn() {
    logDriveSyncFocus('drive-signin-click', { state: driveAuthState });
    if (drivePairing) openExternalUrl(drivePairing.pairUrl);
    else void drive.startDrivePairing(t);
  }

  return (
    <>
      <p className="tv-note">
        {t(drivePairing ? 'tv.shell.access.message.browserLogin' : 'backup.gdrive.signin.subtitle')}
      </p>
      <button
        {...panelButton}
        className="app-shell__drive-sign-in tv-button tv-button--primary"
        onClick={signIn}
      >
        <TvIcon name="cloud" />
        {t(drivePairing ? 'tv.shell.access.action.loginInBrowser' : 'backup.gdrive.signin')}
      </button>
      {driveAuthState === 'pairing' && (
        <p className="tv-note" role="status">
          {t('backup.gdrive.signing')}
        </p>
      )}
    </>
  );
}
