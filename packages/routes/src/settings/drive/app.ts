/*
 * Builds the one Drive backup object that the app uses, by joining the app-wide storage, library,
 * catalog and provider state with the functions of the backup package. `SettingsRoute` hands it to
 * the panel.
 */
import { createBackup, createDriveClient, restoreBackup } from '@qelvo/backup';
import {
  appCatalogMaterializationService,
  appM3uCachedCatalogBrowser,
  appXtreamRemoteCatalogBrowser,
} from '@qelvo/catalog';
import { appLibraryDatabase, appLibraryWrites, appStorageAdapter } from '@qelvo/library';
import { readTvAppConfig, sendAppEvent } from '@qelvo/shell';
import { appProvidersState } from '../../providers/providersState';
import { createDriveBackups } from './driveBackups';

/**
 * The configuration is spread first, so the entries named here win over any of the same name in
 * it.
 */
const services = {
  ...readTvAppConfig(),
  storage: appStorageAdapter,
  library: appLibraryDatabase,
  drive: createDriveClient({ storage: appStorageAdapter }),
  catalog: appCatalogMaterializationService,
  browsers: [appXtreamRemoteCatalogBrowser, appM3uCachedCatalogBrowser],
  writes: appLibraryWrites,
  // Sends events that ask for playlists and providers to be loaded again, with the Drive import as
  // their source.
  announce() {
    sendAppEvent('qelvo:reload-playlists', { source: 'settings:drive-import' });
    sendAppEvent('qelvo:reload-providers', { source: 'settings:drive-import' });
  },
};

/** Belongs to no component, so that an operation goes on after the Drive panel is closed. */
export const appDriveBackups = createDriveBackups({
  ...services,
  providers: appProvidersState,
  // Puts `services` in front of the arguments, so callers pass only what differs from one backup
  // to the next.
  create: (...input) => createBackup(services, ...input),
  restore: (...input) => restoreBackup(services, ...input),
  remove: services.drive.deleteDriveBackup,
});
