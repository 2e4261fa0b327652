/**
 * Tells whether the items of an opened category are still being written to the library, so that other
 * background writes can wait for them.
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
 * Returns when such a write last began, went on or ended, in milliseconds since the epoch. 0 if there was
 * none yet.
 */
export const getBrowseListPersistenceLastActivityAt = (): number => lastActivityAt;
