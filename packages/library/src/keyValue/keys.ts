export interface StorageOptions {
  readonly namespace: string;
  readonly version: number;
}

export const defaultStorageOptions: StorageOptions = { namespace: 'qelvo.library', version: 1 };

/** The part of each key that follows the namespace. */
export const storageKeys = {
  schemaVersion: 'meta:schema-version',
  providers: 'providers',
  playlists: 'playlists',
  assets: 'assets',
  series: 'series',
  guides: 'guides',
  lockedIds: 'locked-ids',
} as const;

export const buildKey = (namespace: string, name: string): string => `${namespace}:${name}`;

/** Text that holds no list counts as an empty collection. */
export function parseCollection<T>(text: string | null): T[] {
  if (!text) return [];
  try {
    const value: unknown = JSON.parse(text);
    return Array.isArray(value) ? value : [];
  } catch {
    return [];
  }
}
