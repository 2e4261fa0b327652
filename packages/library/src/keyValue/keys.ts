export interface StorageOptions {
  readonly namespace: string;
  readonly version: number;
}

export const defaultStorageOptions: StorageOptions = { namespace: 'qelvo.library', version: 1 };

/**
 * The names under which the adapter stores the parts of the library. `buildKey` puts the namespace before
 * them.
 */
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

/** Reads a list that was stored as JSON. Returns an empty list if `text` is null or holds no list. */
export function parseCollection<T>(text: string | null): T[] {
  if (!text) return [];
  try {
    const value: unknown = JSON.parse(text);
    return Array.isArray(value) ? value : [];
  } catch {
    return [];
  }
}
