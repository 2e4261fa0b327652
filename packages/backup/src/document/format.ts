import { isRecord } from '@qelvo/common';

/**
 * A backup, in the layout that the iOS edition reads and writes too. The entries of its lists are unchecked.
 */
export interface BackupDocument {
  readonly appVersion: string;
  readonly createdAt: string;
  readonly version: 1;
  readonly providers: readonly unknown[];
  readonly favoritePlaylists: readonly unknown[];
  readonly favoriteAssets: readonly unknown[];
  readonly favoriteSeries: readonly unknown[];
  readonly favoriteEpisodes: readonly unknown[];
}

export const serializeIosBackupFormat = (document: BackupDocument): string => JSON.stringify(document);

function parseJson(text: string): unknown {
  try {
    return JSON.parse(text);
  } catch {
    // The message of `JSON.parse` would quote the text, and the text holds passwords.
    throw new Error('Invalid backup JSON payload.');
  }
}

export function parseIosBackupFormat(text: string): BackupDocument {
  const payload = parseJson(text);
  if (!isRecord(payload)) throw new Error('Backup payload must be an object.');
  if (payload.version !== 1) throw new Error('Unsupported backup version.');

  const readText = (key: keyof BackupDocument) => {
    const value = payload[key];
    if (typeof value !== 'string' || value.trim() === '') throw new Error(`Missing ${key}.`);
    return value;
  };
  const readList = (key: keyof BackupDocument): readonly unknown[] => {
    const value = payload[key];
    if (!Array.isArray(value)) throw new Error('Backup payload is missing required arrays.');
    return value;
  };
  return {
    appVersion: readText('appVersion'),
    createdAt: readText('createdAt'),
    version: 1,
    providers: readList('providers'),
    favoritePlaylists: readList('favoritePlaylists'),
    favoriteAssets: readList('favoriteAssets'),
    favoriteSeries: readList('favoriteSeries'),
    favoriteEpisodes: readList('favoriteEpisodes'),
  };
}
