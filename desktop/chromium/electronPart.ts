import type { EventEmitter } from 'node:events';

/**
 * The members of an Electron object, all optional. A class or object of the stand-in that uses this type may
 * leave members out, but the members it has must match Electron's. `Other` names members that lead to other
 * objects of the stand-in and are not checked.
 */
export type ElectronPart<Part, Other extends keyof Part = never> = Partial<
  Omit<Part, keyof EventEmitter | Other>
>;
