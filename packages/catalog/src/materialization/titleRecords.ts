import { type CatalogItem, createItemStore, type LibraryDatabase } from '@qelvo/library';

/**
 * Returns the record of a title whose id was noted earlier, for example in the history. An Xtream server may
 * have changed the title's categories since then, and with them the ids of its records: see
 * `buildCategoryEnding`. If the title is no longer in its playlist, returns its record in another one.
 */
export async function findTitle(
  library: Pick<LibraryDatabase, 'assets' | 'series'>,
  id: string,
  playlistId: string | null,
): Promise<CatalogItem | null> {
  const records = await createItemStore(library).readTitles([id]);
  return (
    records.find((record) => record.id === id) ??
    records.find((record) => record.playlistId === playlistId) ??
    records[0] ??
    null
  );
}
