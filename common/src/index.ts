export { floorPositive, isHttpUrl, isRecord, parseHttpUrl } from './checks';
export { buildStableNumericId } from './hash';
export { reduceAddresses, replaceAddresses, warn } from './log';
export {
  beginsUnit,
  clockRate,
  clockRound,
  findStamps,
  hasPayload,
  moveClocks,
  packetSize,
  payloadStart,
  readStamp,
} from './transportStream';
