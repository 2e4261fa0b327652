export { buildEnsurePlaylistItemsKey, type CatalogItem, filterItemsByQuery } from './catalogItems';
export * from './constants';
export { getBrowseListPersistenceLastActivityAt, hasActiveBrowseListPersistence } from './persistenceTracker';
export type { ImportOptions, ImportProgressSnapshot, ImportStage } from './providerSync';
export * from './service';
