import { isFocusLost, type SettingsRouteProps } from '@qelvo/shell';
import { useEffect, useState } from 'react';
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
  if (drivePanelOpen && selectedActionId !== 'drive') setSelectedActionId('drive');

  // The Google Drive panel replaces the list of actions. When the panel closes, the Drive row gets the focus
  // back.
  const isBackAtDriveRow = !drivePanelOpen && selectedActionId === 'drive';
  useEffect(() => {
    if (isBackAtDriveRow && isFocusLost())
      document.querySelector<HTMLElement>(buildActionSelector('drive'))?.focus();
  }, [isBackAtDriveRow]);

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
