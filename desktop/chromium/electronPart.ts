import type { EventEmitter } from 'node:events';

/**
 * The members of one of Electron's objects, none of them required: a class or object of the stand-in that names
 * it may have fewer, but each as Electron has it. Events and members that lead to other objects of the stand-in
 * are left out.
 */
export type ElectronPart<Part, Other extends keyof Part = never> = Partial<
  Omit<Part, keyof EventEmitter | Other>
>;
