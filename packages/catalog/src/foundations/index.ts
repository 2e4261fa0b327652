export { createAnswerCache } from './answerCache';
export * from './identifiers';
export { buildPlayerApiUrl, trimTrailingSlash } from './panel';
export { createPlaylistSearch } from './playlistMark';
export * from './proxyingFetch';
export { createRequests, parseHttpAddress, resolveNetworkErrorMessage } from './request';
export { runInSlices } from './slices';
export * from './values';
