import {
  type CatalogBrowser,
  type CatalogMaterializationService,
  catalogMaterializationPrefix,
  m3uCachePrefix,
} from '@qelvo/catalog';
import { warn } from '@qelvo/common';
import type { LibraryDatabase, LibrarySnapshot, LibraryWrites, Provider } from '@qelvo/library';
import { parseIosBackupFormat } from './document/format';
import type { DriveClient } from './drive/client';
import { logDriveSyncFocus } from './log';
import { enterStage, type ReportStage } from './progress';
import { fitSnapshotToLibrary } from './restore/fitToLibrary';
import { importIosBackupToSnapshot } from './restore/snapshot';

export interface RestoreServices {
  readonly library: LibraryDatabase;
  readonly drive: Pick<DriveClient, 'downloadDriveBackup'>;
  readonly catalog: Pick<CatalogMaterializationService, 'importProviderPlaylists' | 'dropPendingWrites'>;
  readonly browsers: readonly Pick<CatalogBrowser, 'clearCache'>[];
  readonly writes: Pick<LibraryWrites, 'replaceLibrary'>;
  /** Tells the screens that the library was replaced. */
  announce(): void;
}

const countRecords = ({ providers, playlists, assets, series }: LibrarySnapshot) => ({
  providers: providers.length,
  playlists: playlists.length,
  assets: assets.length,
  series: series.length,
});

async function removeKeys({ adapter }: LibraryDatabase, prefix: string) {
  for (const key of await adapter.listKeys(prefix)) await adapter.removeItem(key);
}

/** Ends the catalogue's background writes, and removes the markers that say what has already been loaded. */
async function clearBrowseMaterializationMarkers({ library, catalog }: RestoreServices) {
  await catalog.dropPendingWrites();
  await removeKeys(library, catalogMaterializationPrefix);
}

async function replaceLibrary(
  services: RestoreServices,
  restored: LibrarySnapshot,
): Promise<LibrarySnapshot> {
  const { library, writes } = services;
  const snapshot = await writes.replaceLibrary(async () => {
    // Old markers would say that everything is already loaded, and the new library would stay empty. They are
    // removed before the library is replaced, because the app could be closed right after that.
    await clearBrowseMaterializationMarkers(services);
    return fitSnapshotToLibrary(restored, {
      providers: await library.providers.list(),
      favoritePlaylists: await library.playlists.listFavorites(),
    });
  });
  logDriveSyncFocus('drive-import:snapshot-ready', countRecords(snapshot));
  return snapshot;
}

async function readActiveProvider(library: LibraryDatabase, snapshot: LibrarySnapshot) {
  const storedCount = await library.providers.count();
  logDriveSyncFocus('drive-import:db-after-import', { providers: storedCount });
  if (storedCount === 0 && snapshot.providers.length > 0) {
    throw new Error('Drive restore imported zero providers although backup contained providers.');
  }
  const active = await library.providers.getActive();
  logDriveSyncFocus('drive-import:resolved-active-provider', { providerId: active?.id ?? null });
  return active;
}

async function clearCatalogCaches(services: RestoreServices) {
  // The old markers are already removed, but a playlist that was opened during the restore has left new ones.
  await clearBrowseMaterializationMarkers(services);
  await removeKeys(services.library, m3uCachePrefix);
  for (const browser of services.browsers) await browser.clearCache();
}

async function importCategories({ catalog }: RestoreServices, provider: Provider, report: ReportStage) {
  try {
    const { length } = await catalog.importProviderPlaylists(provider, {
      onProgress: ({ stage }) => report('restore-catalog', { providerName: provider.name, stage }),
    });
    logDriveSyncFocus('drive-import:active-provider-playlists-imported', { playlists: length });
  } catch (error) {
    // The restore is complete without the categories: a screen that needs them fetches them.
    warn('[backup] categories not imported', error);
  }
}

/**
 * Replaces the library with a backup, in one write. A backup that can't be read changes nothing. Once the
 * library is being replaced, `signal` does nothing.
 */
export async function restoreBackup(
  services: RestoreServices,
  fileId: string,
  report: ReportStage,
  signal: AbortSignal,
): Promise<void> {
  await enterStage(report, 'restore-downloading');
  const text = await services.drive.downloadDriveBackup(fileId, signal);

  await enterStage(report, 'restore-decoding');
  const restored = importIosBackupToSnapshot(parseIosBackupFormat(text));
  logDriveSyncFocus('drive-import:parsed-backup', countRecords(restored));

  signal.throwIfAborted();
  await enterStage(report, 'restore-writing');
  const snapshot = await replaceLibrary(services, restored);
  try {
    await enterStage(report, 'restore-providers');
    const active = await readActiveProvider(services.library, snapshot);
    await clearCatalogCaches(services);

    await enterStage(report, 'restore-catalog', active ? { providerName: active.name } : undefined);
    if (active) await importCategories(services, active, report);
    await enterStage(report, 'restore-favorites');
  } finally {
    // This also runs after a failure, because the screens may still show records of the old library.
    services.announce();
    logDriveSyncFocus('drive-import:reload-events-dispatched');
  }
  report('restore-complete');
}
