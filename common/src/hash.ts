/**
 * The djb2 hash of the text's UTF-16 code units, as an unsigned 32-bit number that is never 0. Stored ids
 * contain this number, so the way it is worked out must not change.
 */
export const buildStableNumericId = (seed: string): number => {
  let hash = 5381;
  for (let index = 0; index < seed.length; index += 1) {
    hash = (Math.imul(hash, 33) + seed.charCodeAt(index)) >>> 0;
  }
  return hash || 1;
};
