/**
 * Gives TypeScript the types of the plain JavaScript in `executable.mjs`.
 */
export function findChromium(): string | null;
export const rootSwitches: readonly string[];
