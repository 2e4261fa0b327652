import type { EventEmitter } from 'node:events';

/**
 * The type for a class or object that replaces one of Electron's. It may leave members out, but the members
 * that it has must match Electron's. The members named in `Other` aren't checked.
 */
export type ElectronPart<Part, Other extends keyof Part = never> = Partial<
  Omit<Part, keyof EventEmitter | Other>
>;
