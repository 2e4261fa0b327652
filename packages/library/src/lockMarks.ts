import { buildStableNumericId } from '@qelvo/common';
import type { Lockable } from './records';

// An entry of an M3U list gets another id when its title, its address or its group changes, and lists change all the
// time. So beside the id of a locked item the library notes its marks: what it can be known by under another id.

/** Hashed, for an address holds the provider's password. */
const buildAddressMark = (url: string) => `mark:address:${buildStableNumericId(url)}`;

export function listLockMarks({ id, name, url, playlistId, seriesId }: Lockable): string[] {
  // Neither a playlist nor a provider has any.
  if (playlistId === undefined) return [];
  const marks = url ? [buildAddressMark(url)] : [];
  // A name counts in every group of its provider and type; an episode's only in its series.
  const providerAndType = /^m3u:[^:]+:[^:]+/.exec(id)?.[0];
  return providerAndType ? [...marks, `mark:name:${seriesId || providerAndType}:${name}`] : marks;
}

/**
 * What writing these records does to the noted ids and marks: true adds one, false removes it. A copy notes no
 * marks, since they are those of its source.
 */
export function resolveLockChanges(lockedIds: ReadonlySet<string>, records: readonly Lockable[]) {
  const changes = new Map<string, boolean>();
  for (const record of records) {
    const { id, providerId, isProtected = false } = record;
    if (isProtected === lockedIds.has(id)) continue;
    for (const key of [id, ...(providerId ? listLockMarks(record) : [])]) changes.set(key, isProtected);
  }
  return changes;
}
