/** Returns a function that picks items at random. The same seed always gives the same choices. */
export function createPick(seed: number) {
  let state = seed;
  return <T>(items: readonly T[]): T => {
    state = (Math.imul(state, 1103515245) + 12345) >>> 0;
    return items[(state >>> 16) % items.length] as T;
  };
}
