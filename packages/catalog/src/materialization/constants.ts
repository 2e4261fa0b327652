export const defaultNamespace = 'qelvo.catalog-materialization';

/**
 * Keys with this prefix note which parts of a provider's catalogue are completely stored. Restoring a backup
 * deletes these keys.
 */
export const catalogMaterializationPrefix = `${defaultNamespace}:provider:`;

/** How many items are written immediately when a category is first opened. */
export const firstLoadImmediatePersistChunkSize = 18;
export const deferredPersistChunkSize = 24;
/** The number of items in each write when a caller waits until the whole category is stored. */
export const awaitedPersistChunkSize = 500;
/**
 * The rest of a category is written after this many milliseconds, so that it doesn't slow down what the
 * person does next.
 */
export const deferredPersistQuietWindowMs = 2500;
export const deferredPersistIdleTimeoutMs = 2500;
/** Milliseconds between two writes where the platform has no idle callbacks. */
export const deferredPersistFallbackDelayMs = 50;

/**
 * How many of a provider's items an import replaces in one write. Anything that the person opens or saves
 * during the import waits for one such write at most.
 */
export const providerSyncPartSize = 1000;

/**
 * How many categories are requested at the same time when a provider can't send all its items in one list.
 */
export const providerSyncFallbackConcurrency = 3;
