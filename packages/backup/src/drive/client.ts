/*
 * Stores backups as files in one "backups" folder inside Drive's app data space. Each function
 * that lists or uploads first gets the folder's id, from the storage if it is there, else by a
 * search, and only then by creating the folder. Downloads and deletions need just the file's id.
 * All requests go through the authorized helpers, which add the token and turn refusals into
 * errors. Answers are checked field by field before they become a `DriveBackupItem`.
 */
import { asList, asRecord, trimTrailingSlash } from '@qelvo/catalog';
import { authorizedDriveRequest, authorizedDriveTextRequest, type DriveConnection } from './requests';
import { isFilledText, postJson } from './send';
import { driveStorageKeys } from './tokens';

type TextRecord = Readonly<Record<string, string>>;

export interface DriveBackupItem {
  readonly id: string;
  readonly name: string;
  readonly createdTime: string;
  /** How many "assets", "playlists", "providers" and "guides" the backup holds. */
  readonly properties: TextRecord;
}

interface Upload {
  readonly backupName: string;
  readonly backupJson: string;
  readonly properties: TextRecord;
}

/**
 * `||` rather than `??`, so a variable that is set but empty also leads to Google's address.
 * Outside Vite, `import.meta.env` can be undefined, hence the `?.`.
 */
const driveBaseUrl: string = import.meta.env?.VITE_QELVO_DRIVE_BASE_URL || 'https://www.googleapis.com';
const folderType = 'application/vnd.google-apps.folder';
/**
 * Drive sends only the fields asked for. These must cover all that `readBackupItem` reads, or
 * every listed file would be dropped.
 */
const fileFields = 'id,name,createdTime,properties';

const normalizeStringRecord = (value: unknown): TextRecord =>
  Object.fromEntries(
    Object.entries(asRecord(value)).filter(
      (entry): entry is [string, string] => typeof entry[1] === 'string',
    ),
  );

function readBackupItem(value: unknown): DriveBackupItem | null {
  const { id, name, createdTime, properties } = asRecord(value);
  return typeof id === 'string' && typeof name === 'string' && typeof createdTime === 'string'
    ? { id, name, createdTime, properties: normalizeStringRecord(properties) }
    : null;
}

/**
 * An unreadable date counts as 0 and so sorts as the oldest. NaN would make the comparison
 * meaningless and the order unpredictable.
 */
const readCreationTime = ({ createdTime }: DriveBackupItem) => Date.parse(createdTime) || 0;

/**
 * Each part gets its own opening boundary and JSON header, and the boundary with two more hyphens
 * closes the body. An upload has two parts, and their order matters: Drive expects the metadata
 * first and the content second.
 */
function buildMultipartRequest(parts: readonly string[]) {
  const boundary = `----qelvo-drive-${Date.now()}`;
  const head = `--${boundary}\r\nContent-Type: application/json; charset=UTF-8\r\n\r\n`;
  return {
    method: 'POST',
    headers: { 'Content-Type': `multipart/related; boundary=${boundary}` },
    body: `${parts.map((part) => `${head}${part}\r\n`).join('')}--${boundary}--\r\n`,
  };
}

/**
 * Makes the functions that list, upload, download and delete backups in the app's hidden folder on Google
 * Drive. A failed request is not sent again.
 */
export function createDriveClient(connection: DriveConnection & { readonly baseUrl?: string }) {
  const { storage } = connection;
  const baseUrl = trimTrailingSlash(connection.baseUrl ?? driveBaseUrl);
  const filesUrl = `${baseUrl}/drive/v3/files`;
  const buildFileUrl = (fileId: string) => `${filesUrl}/${encodeURIComponent(fileId)}`;
  // Holds the lookup that is under way, and null between lookups. It belongs to this client, so
  // two clients don't share it.
  let folderLookup: Promise<string> | null = null;

  const searchFiles = (query: TextRecord) =>
    authorizedDriveRequest(
      connection,
      `${filesUrl}?${new URLSearchParams({ spaces: 'appDataFolder', ...query })}`,
    );

  // Searches before it creates, because the stored id is deleted at each sign-in while the folder
  // stays on Drive. If several folders match, the first one is taken.
  async function findOrCreateFolder(): Promise<string> {
    const { files } = await searchFiles({
      q: `name = 'backups' and mimeType = '${folderType}' and 'appDataFolder' in parents and trashed = false`,
      fields: 'files(id,name)',
    });
    const found = asRecord(asList(files)[0]).id;
    if (isFilledText(found)) return found;
    const folder = { name: 'backups', mimeType: folderType, parents: ['appDataFolder'] };
    const { id } = await authorizedDriveRequest(connection, filesUrl, postJson(folder));
    if (!isFilledText(id)) throw new Error('Could not resolve Drive backups folder.');
    return id;
  }

  async function lookUpFolderId(): Promise<string> {
    const cached = await storage.getItem(driveStorageKeys.backupsFolderId);
    if (cached) return cached;
    const id = await findOrCreateFolder();
    await storage.setItem(driveStorageKeys.backupsFolderId, id);
    return id;
  }

  /** Calls at the same time share one lookup. Otherwise each of them could create a folder. */
  function ensureBackupsFolderId(): Promise<string> {
    // Cleared after a failure too, so the next call tries again instead of getting the old error.
    // After a success, later calls find the id in the storage.
    folderLookup ??= lookUpFolderId().finally(() => {
      folderLookup = null;
    });
    return folderLookup;
  }

  return {
    async getDriveAccountEmail(): Promise<string | null> {
      const about = await authorizedDriveRequest(
        connection,
        `${baseUrl}/drive/v3/about?fields=user(emailAddress)`,
      );
      const { emailAddress } = asRecord(about.user);
      return (typeof emailAddress === 'string' && emailAddress.trim()) || null;
    },

    /** Returns all backups, the newest first. */
    async listDriveBackups(): Promise<DriveBackupItem[]> {
      const q = `'${await ensureBackupsFolderId()}' in parents and mimeType != '${folderType}' and trashed = false`;
      const query = { q, fields: `nextPageToken,files(${fileFields})` };
      const backups: DriveBackupItem[] = [];
      let pageToken: unknown;
      // Every page must be asked for with the same query, plus the token from the page before. The
      // loop ends when an answer has no token or an empty one.
      do {
        const page = await searchFiles(isFilledText(pageToken) ? { ...query, pageToken } : query);
        backups.push(...asList(page.files).flatMap((file) => readBackupItem(file) ?? []));
        pageToken = page.nextPageToken;
      } while (isFilledText(pageToken));
      // Sorted only after the last page, because the order must hold across all pages.
      return backups.sort((left, right) => readCreationTime(right) - readCreationTime(left));
    },

    async uploadDriveBackup({ backupName, backupJson, properties }: Upload): Promise<DriveBackupItem> {
      const metadata = { name: backupName, parents: [await ensureBackupsFolderId()], properties };
      const file = await authorizedDriveRequest(
        connection,
        `${baseUrl}/upload/drive/v3/files?uploadType=multipart&fields=${fileFields}`,
        buildMultipartRequest([JSON.stringify(metadata), backupJson]),
      );
      // If Drive leaves out the creation time, this device's clock fills it in, so a missing time
      // alone doesn't fail an upload that has succeeded.
      const item = readBackupItem({ ...file, createdTime: file.createdTime ?? new Date().toISOString() });
      if (!item) throw new Error('Drive upload did not return an id.');
      return item;
    },

    // `alt=media` asks for the file's content instead of its metadata. The text is returned
    // unparsed, so an `error` key inside a backup isn't taken for a failed request.
    downloadDriveBackup: (fileId: string, signal: AbortSignal): Promise<string> =>
      authorizedDriveTextRequest(connection, `${buildFileUrl(fileId)}?alt=media`, { signal }),

    // Goes through the JSON helper although the result isn't used: it accepts an empty answer as
    // success and throws if the answer contains an error.
    async deleteDriveBackup(fileId: string): Promise<void> {
      await authorizedDriveRequest(connection, buildFileUrl(fileId), { method: 'DELETE' });
    },
  };
}

export type DriveClient = ReturnType<typeof createDriveClient>;
