import type { EventEmitter } from 'node:events';

/**
 * The type for a class or object that replaces one of Electron's, perhaps with fewer members. The members
 * must match Electron's, except those that `Other` names.
 */
export type ElectronPart<Part, Other extends keyof Part = never> = Partial<
  Omit<Part, keyof EventEmitter | Other>
>;
