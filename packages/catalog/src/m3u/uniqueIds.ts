import { buildStableNumericId } from '@qelvo/common';

/**
 * Makes sure that different entries get different ids. The id of an M3U entry doesn't contain its group, and
 * among 100,000 entries some have the same hash. The first entry keeps the plain id; a later one gets a
 * suffix made of its own texts.
 */
export const createUniqueIds = () => {
  const owners = new Map<string, string>();
  /** The same texts always get the same id, and `isNew` is true only the first time. */
  return (plainId: string, ...texts: readonly string[]) => {
    const owner = texts.join('\n');
    for (let id = plainId; ; id += `:${buildStableNumericId(owner)}`) {
      const known = owners.get(id);
      if (known === undefined) owners.set(id, owner);
      if (known === undefined || known === owner) return { id, isNew: known === undefined };
    }
  };
};
