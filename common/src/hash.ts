/** djb2 over the UTF-16 code units, as an unsigned 32-bit number that is never 0. Stored keys hold it. */
export const buildStableNumericId = (seed: string): number => {
  let hash = 5381;
  for (let index = 0; index < seed.length; index += 1) {
    hash = (Math.imul(hash, 33) + seed.charCodeAt(index)) >>> 0;
  }
  return hash || 1;
};
