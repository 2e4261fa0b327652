import { buildStableNumericId } from '@qelvo/common';

/**
 * Returns a function that makes ids unique. When different entries have the same `plainId`, only the first
 * one keeps it, and the others get a suffix.
 */
export const createUniqueIds = () => {
  const owners = new Map<string, string>();
  /** The same input always gets the same id, and `isNew` is true only the first time. */
  return (plainId: string, ...texts: readonly string[]) => {
    const owner = texts.join('\n');
    for (let id = plainId; ; id += `:${buildStableNumericId(owner)}`) {
      const known = owners.get(id);
      if (known === undefined) owners.set(id, owner);
      if (known === undefined || known === owner) return { id, isNew: known === undefined };
    }
  };
};
