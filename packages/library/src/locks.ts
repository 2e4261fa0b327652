import { buildStableNumericId } from '@qelvo/common';
import { type Asset, isSeriesRecord, type Lockable, type Series } from './records';

/** What the library notes of a locked record. It outlives the record: a provider's records go and come back. */
export interface Lock {
  readonly id: string;
  /** Those that it had before its provider changed it. Copies, downloads and the history still name them. */
  readonly earlierIds: readonly string[];
  /** Of an item: unlocking its playlist unlocks the item too. */
  readonly playlistId?: string | null | undefined;
  /** Its name and its address, which is hashed for it holds the provider's password. */
  readonly traits: readonly unknown[];
}

export const createLock = (
  { id, playlistId, name, url }: Lockable,
  earlierIds: readonly string[] = [],
): Lock => ({ id, earlierIds, playlistId, traits: url ? [name, buildStableNumericId(url)] : [name] });

/** Earlier versions noted just ids, among them those of episodes, and marks of names and addresses. */
export const parseLocks = (noted: readonly (Lock | string)[]): Lock[] =>
  noted.flatMap((lock) => {
    if (typeof lock !== 'string') return lock;
    return /^mark:|:episode(:|$)/.test(lock) ? [] : createLock({ id: lock });
  });

/** Every id that asks for the PIN. */
export const listLockedIds = (locks: readonly Lock[]): Set<string | null | undefined> =>
  new Set(locks.flatMap(({ id, earlierIds }) => [id, ...earlierIds]));

/** What else locks a copy. */
export const listSourceIds = (copy: Asset | Series): (string | null | undefined)[] =>
  copy.hasOwnLock
    ? []
    : [isSeriesRecord(copy) ? copy.sourceSeriesId : copy.playbackSourceAssetId, copy.sourcePlaylistId];

const toMap = (locks: readonly Lock[]) => new Map(locks.map((lock) => [lock.id, lock]));

/** The locks after these records were written: the flag of each decides. An episode goes by its series. */
export function noteFlags(locks: readonly Lock[], records: readonly Lockable[]): Lock[] {
  const next = toMap(locks);
  const lockedIds = listLockedIds(locks);
  for (const record of records) {
    const known = next.get(record.id);
    if (!record.isProtected || record.seriesId) next.delete(record.id);
    // An id that has an heir stays one of its earlier ones.
    else if (known || !lockedIds.has(record.id)) next.set(record.id, createLock(record, known?.earlierIds));
  }
  return [...next.values()];
}

/** Gives the locks of the lost records to their heirs. Without any they stay, for records come back. */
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

/** All that unlocking these records ends: their locks under any id, and those of the items in them. */
export function listLocksOf(locks: readonly Lock[], ids: readonly string[]): Lock[] {
  const given = new Set(ids);
  const known = new Set(ids.concat(locks.flatMap((lock) => (given.has(lock.id) ? lock.earlierIds : []))));
  return locks.filter(
    ({ id, playlistId, earlierIds }) =>
      known.has(id) || known.has(playlistId ?? '') || earlierIds.some((each) => given.has(each)),
  );
}
