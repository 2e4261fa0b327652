export { isHttpUrl, isRecord, parseHttpUrl } from './checks';
export { buildStableNumericId } from './hash';
export { reduceAddresses, warn } from './log';
