export { createAnswerCache } from './answerCache';
export * from './identifiers';
export * from './proxyingFetch';
export { createRequests, getFailureMessage, isSuccessfulHttpStatus, parseHttpAddress } from './request';
export { runInSlices } from './slices';
export * from './values';
