export { isHttpUrl, isRecord, parseHttpUrl } from './checks';
export { reduceAddresses, warn } from './log';
