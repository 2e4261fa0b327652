import type { localeCatalog as english } from './locale-en';

export type MessageKey = keyof typeof english;

/** The texts of one language. They have exactly the same keys as the English texts. */
export type LocaleCatalog = Readonly<Record<MessageKey, string>>;
