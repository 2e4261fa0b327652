import { type Asset, createLockTest, type LibraryDatabase, listSourceIds, type Series } from '@qelvo/library';
import { normalizeBackupName } from './document/backupName';
import { serializeIosBackupFormat } from './document/format';
import { keepM3uSeriesNumber } from './document/m3uSeries';
import { type BackupContent, createIosBackupFormat } from './document/writer';
import type { DriveClient } from './drive/client';
import { enterStage, type ReportStage } from './progress';

export interface BackupServices {
  readonly library: LibraryDatabase;
  readonly drive: Pick<DriveClient, 'uploadDriveBackup'>;
  readonly appVersion: string;
}

/**
 * Numbers the items from 1, in their order. Otherwise the order could change, because a backup keeps small
 * sort numbers but replaces large ones by the item's position.
 */
const numberByPosition = <Item extends { readonly sort: number }>(items: readonly Item[]): Item[] =>
  items.map((item, index) => ({ ...item, sort: index + 1 }));

/**
 * Gives a favourite its own parental lock if the item that it was copied from has one. A backup doesn't name
 * that item, so a restored favourite would otherwise be unlocked.
 */
const withLockOfSource =
  (isLocked: ReturnType<typeof createLockTest>) =>
  <Item extends Asset | Series>(copy: Item): Item =>
    listSourceIds(copy).some(isLocked) ? { ...copy, isProtected: true } : copy;

async function collectContent(library: LibraryDatabase): Promise<BackupContent> {
  const providers = await library.providers.list();
  const playlists = await library.playlists.listFavorites();
  const assets = [];
  const series = [];
  for (const { id, type } of playlists) {
    assets.push(await library.assets.listByPlaylist(id));
    if (type === 'serie') series.push(await library.series.listByPlaylist(id));
  }
  const keepLock = withLockOfSource(createLockTest(await library.listLocks()));
  return {
    providers,
    favoritePlaylists: numberByPosition(playlists),
    favoriteAssets: numberByPosition(assets.flat().map(keepLock)),
    favoriteSeries: numberByPosition(series.flat().map(keepLock)).map(keepM3uSeriesNumber),
  };
}

const buildDriveBackupProperties = (content: BackupContent) => ({
  assets: String(content.favoriteAssets.length),
  playlists: String(content.favoritePlaylists.length),
  providers: String(content.providers.length),
  guides: '0',
});

/** Uploads the providers and the favourites as a new backup. Once the upload begins, `signal` does nothing. */
export async function createBackup(
  services: BackupServices,
  name: string,
  report: ReportStage,
  signal: AbortSignal,
): Promise<void> {
  await enterStage(report, 'backup-collecting');
  const content = await collectContent(services.library);

  await enterStage(report, 'backup-encoding');
  const document = createIosBackupFormat({ ...content, appVersion: services.appVersion });
  const backupJson = serializeIosBackupFormat(document);

  signal.throwIfAborted();
  await enterStage(report, 'backup-uploading');
  await services.drive.uploadDriveBackup({
    backupName: normalizeBackupName(name),
    backupJson,
    properties: buildDriveBackupProperties(content),
  });
  report('backup-complete');
}
