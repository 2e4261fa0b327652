export { createAnswerCache } from './answerCache';
export * from './identifiers';
export * from './panel';
export { createPlaylistSearch } from './playlistMark';
export * from './proxyingFetch';
export * from './request';
export { runInSlices } from './slices';
export * from './values';
