/*
 * Lays out the settings screen and holds which row is selected. The route decides whether the list
 * or the Drive panel is shown, and the folder details stand beside the list while their row is
 * selected. A single `useParentalPin` serves them all: each part gets access through it, and its
 * modal is rendered once, here.
 */
import { type SettingsRouteProps, useLostFocus } from '@qelvo/shell';
import { useState } from 'react';
import { ActionList } from './ActionList';
import { buildActionSelector, type SettingsActionId } from './actions';
import { DownloadFolderDetail } from './DownloadFolderDetail';
import { appDriveBackups } from './drive/app';
import { DrivePanel } from './drive/DrivePanel';
import { useIsDrivePanelRoute } from './drive/panelRoute';
import { useParentalPin } from './useParentalPin';

export function SettingsRoute(props: SettingsRouteProps) {
  const { t } = props;
  const drivePanelOpen = useIsDrivePanelRoute();
  const [selectedActionId, setSelectedActionId] = useState<SettingsActionId>('providers');
  const pin = useParentalPin(t);
  // Setting state while rendering makes React render again at once, before the children. The
  // condition ends the loop after one pass. It matters if the panel is opened straight by its
  // route: the selection would otherwise still be `providers`, and the focus would return to the
  // wrong row.
  if (drivePanelOpen && selectedActionId !== 'drive') setSelectedActionId('drive');

  // After the Google Drive panel or the Providers screen, the row that led there gets the focus back.
  useLostFocus(!drivePanelOpen, () =>
    document.querySelector<HTMLElement>(buildActionSelector(selectedActionId))?.focus(),
  );

  // False while the Drive panel is open, because the selection is then `drive`.
  const showsFolder = selectedActionId === 'download-folder';
  return (
    <div
      className={`app-shell__settings-layout${showsFolder ? ' app-shell__settings-layout--download-folder' : ''}`}
    >
      {drivePanelOpen ? (
        <DrivePanel drive={appDriveBackups} t={t} ensureAccess={pin.ensureAccess} />
      ) : (
        <ActionList {...props} pin={pin} selectedActionId={selectedActionId} onSelect={setSelectedActionId} />
      )}
      {showsFolder && <DownloadFolderDetail t={t} ensureAccess={pin.ensureAccess} />}
      {pin.modal}
    </div>
  );
}
