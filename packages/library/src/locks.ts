import { buildStableNumericId } from '@qelvo/common';
import { type Asset, isSeriesRecord, type Lockable, type Series } from './records';
import { createTitleTest } from './titleIds';

/**
 * The parental lock of a record. It stays when the record is removed, because the record may be stored again.
 */
export interface Lock {
  readonly id: string;
  /**
   * Ids that this record had before the provider changed them. Copies in favourite playlists, downloads and
   * the history still use these ids.
   */
  readonly earlierIds: readonly string[];
  /** The playlist of a locked item: unlocking the playlist unlocks the item, too. */
  readonly playlistId?: string | null | undefined;
  /**
   * The record's name and hashed URL, by which it is found again when its id has changed. The URL is hashed
   * because it contains the password.
   */
  readonly traits: readonly unknown[];
}

export const createLock = (
  { id, playlistId, name, url }: Lockable,
  earlierIds: readonly string[] = [],
): Lock => ({ id, earlierIds, playlistId, traits: url ? [name, buildStableNumericId(url)] : [name] });

/**
 * Older versions of the app stored each lock as a string, mostly a record's id. Strings that begin with
 * "mark:" and ids of episodes are ignored.
 */
export const parseLocks = (noted: readonly (Lock | string)[]): Lock[] =>
  noted.flatMap((lock) => {
    if (typeof lock !== 'string') return lock;
    return /^mark:|:episode(:|$)/.test(lock) ? [] : createLock({ id: lock });
  });

/**
 * Returns a function that tells whether the record with an id is locked. A lock covers a title in all its
 * playlists, and also counts for ids that the record had earlier.
 */
export const createLockTest = (locks: readonly Lock[]) =>
  createTitleTest(locks.flatMap(({ id, earlierIds }) => [id, ...earlierIds]));

/**
 * Sets `isProtected` of records that come from a provider, which knows nothing of the parental locks. Records
 * that need no change stay the same objects.
 */
export function applyLocks<T extends Lockable>(locks: readonly Lock[], records: readonly T[]): T[] {
  const isLocked = createLockTest(locks);
  return records.map((record) => {
    const isProtected = isLocked(record.id);
    return isProtected === record.isProtected ? record : { ...record, isProtected };
  });
}

/**
 * Returns the id of the item from which `copy` was made, and the id of that item's playlist. While one of
 * them is locked, the copy is locked too. Returns no ids if the copy has a lock of its own.
 */
export const listSourceIds = (copy: Asset | Series): (string | null | undefined)[] =>
  copy.hasOwnLock
    ? []
    : [isSeriesRecord(copy) ? copy.sourceSeriesId : copy.playbackSourceAssetId, copy.sourcePlaylistId];

const toMap = (locks: readonly Lock[]) => new Map(locks.map((lock) => [lock.id, lock]));

/** Updates the locks after `records` were written. An episode has no lock, only its series has one. */
export function noteFlags(locks: readonly Lock[], records: readonly Lockable[]): Lock[] {
  const next = toMap(locks);
  const earlierIds = new Set(locks.flatMap((lock) => lock.earlierIds));
  for (const record of records) {
    const known = next.get(record.id);
    if (!record.isProtected || record.seriesId) next.delete(record.id);
    // An id among the `earlierIds` of another lock is already locked, so it needs no lock of its own.
    else if (known || !earlierIds.has(record.id)) next.set(record.id, createLock(record, known?.earlierIds));
  }
  return [...next.values()];
}

/**
 * Moves the locks of removed records to `heirs`, the records that replace them. Without heirs the locks stay,
 * because the removed records may be stored again.
 */
export function handOnLocks(locks: readonly Lock[], lostIds: readonly string[], heirs: readonly Lockable[]) {
  if (heirs.length === 0) return locks;
  const next = toMap(locks);
  const lost = lostIds.flatMap((id) => [id, ...(next.get(id)?.earlierIds ?? [])]);
  for (const id of lostIds) next.delete(id);
  for (const heir of heirs) {
    const earlierIds = new Set([...(next.get(heir.id)?.earlierIds ?? []), ...lost]);
    next.set(heir.id, createLock(heir, [...earlierIds]));
  }
  return [...next.values()];
}

/**
 * Returns the locks that end when the records with these ids are unlocked: their own locks, and for a
 * playlist also the locks of its items.
 */
export function listLocksOf(locks: readonly Lock[], ids: readonly string[]): Lock[] {
  const isGiven = createTitleTest(ids);
  const isKnown = createTitleTest(
    ids.concat(locks.flatMap((lock) => (isGiven(lock.id) ? lock.earlierIds : []))),
  );
  return locks.filter(
    ({ id, playlistId, earlierIds }) => isKnown(id) || isKnown(playlistId) || earlierIds.some(isGiven),
  );
}
