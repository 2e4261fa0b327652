import type { localeCatalog as english } from './locale-en';

export type MessageKey = keyof typeof english;

/** The texts of one language: one for every English key, and no other. */
export type LocaleCatalog = Readonly<Record<MessageKey, string>>;
