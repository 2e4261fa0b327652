/**
 * While an Xtream server lists a title in several categories, the library has a record of it for each, and the
 * number of the category ends the record's id. Returns the id without this ending, so that all records of a
 * title give the same id. Other ids stay as they are.
 */
export const resolveTitleId = (id: string): string =>
  id.replace(/^(xtream:.+:(?:asset|series|episode):\d+):\d+$/, '$1');

/** Returns a function that tells whether an id belongs to one of the titles that these ids name. */
export function createTitleTest(ids: Iterable<string>): (id: string | null | undefined) => boolean {
  const titleIds = new Set(Array.from(ids, resolveTitleId));
  return (id) => titleIds.size > 0 && titleIds.has(resolveTitleId(id ?? ''));
}
