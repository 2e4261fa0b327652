import { type CatalogItem, createItemStore, type LibraryDatabase, resolveTitleId } from '@qelvo/library';

type Library = Pick<LibraryDatabase, 'assets' | 'series'>;

/**
 * Returns the records that the library has of a title, one for each of its lists. `id` is that of any record.
 */
export async function listTitleRecords(library: Library, id: string): Promise<CatalogItem[]> {
  const titleId = resolveTitleId(id);
  const records: CatalogItem[] = await createItemStore(library).read([titleId]);
  if (!titleId.startsWith('xtream:')) return records;
  const prefix = `${titleId}:`;
  return records.concat(
    await library.assets.listByIdPrefix(prefix),
    await library.series.listByIdPrefix(prefix),
  );
}

/**
 * Returns the record of a title whose id was noted earlier, for example in the history. An Xtream server may
 * have changed the title's categories since then, and with them the ids of its records: see
 * `buildCategoryEnding`. If the title is no longer in its playlist, returns its record in another one.
 */
export async function findTitle(
  library: Library,
  id: string,
  playlistId: string | null,
): Promise<CatalogItem | null> {
  const records = await listTitleRecords(library, id);
  return (
    records.find((record) => record.id === id) ??
    records.find((record) => record.playlistId === playlistId) ??
    records[0] ??
    null
  );
}
