export type { LocaleCatalog, MessageKey } from './catalogs';
export * from './fillText';
export * from './locales';
export { maker } from './maker';
export * from './translator';
