export const defaultNamespace = 'qelvo.catalog-materialization';

/** The prefix of all marker keys. Restoring a backup removes the keys with this prefix. */
export const catalogMaterializationPrefix = `${defaultNamespace}:provider:`;

/** Items that are written at once when a category is first opened: as many as its first page shows. */
export const firstLoadImmediatePersistChunkSize = 18;
export const deferredPersistChunkSize = 24;
/** Items in each write once somebody waits for the category. */
export const awaitedPersistChunkSize = 500;
/** Delay before the other items are written, so that the person's next steps aren't slowed down. */
export const deferredPersistQuietWindowMs = 2500;
export const deferredPersistIdleTimeoutMs = 2500;
/** Pause between two writes where the platform has no idle callbacks. */
export const deferredPersistFallbackDelayMs = 50;

/**
 * Items of a provider that an import replaces in one write. Anything that the person opens or saves during
 * the import waits for one such write at most.
 */
export const providerSyncPartSize = 1000;

/** Category requests at the same time when a provider can't list all its items at once. */
export const providerSyncFallbackConcurrency = 3;
