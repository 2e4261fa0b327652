export const defaultNamespace = 'qelvo.catalog-materialization';

/** What the keys of all markers begin with. Restoring a backup removes them. */
export const catalogMaterializationPrefix = `${defaultNamespace}:provider:`;

/** Written at once when a category is opened for the first time; as many items as its first page shows. */
export const firstLoadImmediatePersistChunkSize = 18;
export const deferredPersistChunkSize = 24;
/** Written at a time once somebody waits for the category. */
export const awaitedPersistChunkSize = 500;
/** The rest waits this long, so that it doesn't compete with what the person does right after opening. */
export const deferredPersistQuietWindowMs = 2500;
export const deferredPersistIdleTimeoutMs = 2500;
/** Between chunks where the platform has no idle callbacks. */
export const deferredPersistFallbackDelayMs = 50;

/**
 * Items of a provider that are replaced at once during an import. Whatever the person opens or saves meanwhile
 * waits for no more than these.
 */
export const providerSyncPartSize = 1000;

/** Category requests at the same time when a provider can't list all its items at once. */
export const providerSyncFallbackConcurrency = 3;
