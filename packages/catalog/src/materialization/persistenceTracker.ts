/**
 * These functions tell whether the items of an opened category are still being written to the library. Other
 * background writes wait until they are written.
 */

const activeKeys = new Set<string>();
let lastActivityAt = 0;

export const markBrowseListPersistenceStarted = (key: string): void => {
  activeKeys.add(key);
  lastActivityAt = Date.now();
};

export const markBrowseListPersistenceProgress = (): void => {
  if (activeKeys.size > 0) lastActivityAt = Date.now();
};

export const markBrowseListPersistenceCompleted = (key: string): void => {
  activeKeys.delete(key);
  lastActivityAt = Date.now();
};

export const hasActiveBrowseListPersistence = (): boolean => activeKeys.size > 0;

/**
 * The time at which items of an opened category were last written, in milliseconds since the epoch. 0 if none
 * were written yet.
 */
export const getBrowseListPersistenceLastActivityAt = (): number => lastActivityAt;
