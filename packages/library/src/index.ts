export * from './app';
export { createJsonLibraryDatabase } from './create-library';
export * from './database';
export { applyPagination, matchesContainsQuery, normalizeContainsQuery } from './filtering';
export { createOperationLock } from './operation-lock';
export * from './ordering';
export * from './records';
export { createMemoryStorageAdapter } from './storage/memory-adapter';
export { createUserStateStore, normalizeReference, resolveHistoryIdentity } from './user-state';
