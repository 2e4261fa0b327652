import type { AssetRow } from './rows';

/** The fields of an asset or a series that a search by name needs. */
export type NameEntry = Pick<
  AssetRow,
  'id' | 'nameSort' | 'playlistKey' | 'sort' | 'addedMissing' | 'addedSort'
> & { readonly type?: string };

/**
 * About 500 name entries, stored as two texts. Reading many small objects from the disk would take much
 * longer.
 */
export interface PackedNames {
  /** All names joined to one text. If it doesn't contain the query, `columns` needn't be read. */
  readonly names: string;
  /** The other fields of the entries: a `Columns` object as JSON. */
  readonly columns: string;
}

/** The values of one field in all entries. Their common beginning is stored only once, as `prefix`. */
interface TextColumn {
  readonly prefix: string;
  readonly rests: readonly string[];
}

interface Columns {
  readonly nameEnds: readonly number[];
  readonly ids: TextColumn;
  readonly playlistKeys: TextColumn;
  readonly types: TextColumn;
  readonly sorts: readonly number[];
  readonly addedTimes: readonly (number | null)[];
}

/** Selects the entries that match all fields given here. */
export interface NameFilter {
  /** In lower case, as the names are. */
  readonly query?: string;
  readonly playlistKey?: string;
  readonly type?: string;
}

function packTexts(texts: readonly string[]): TextColumn {
  let [prefix = ''] = texts;
  for (const text of texts) {
    while (!text.startsWith(prefix)) prefix = prefix.slice(0, -1);
  }
  return { prefix, rests: texts.map((text) => text.slice(prefix.length)) };
}

const textAt = ({ prefix, rests }: TextColumn, position: number) => prefix + rests[position];

/**
 * Returns a function that tests whether the text at a position is `wanted`. Without `wanted`, all texts pass.
 */
function createTextTest({ prefix, rests }: TextColumn, wanted?: string): (position: number) => boolean {
  if (wanted === undefined) return () => true;
  const rest = wanted.startsWith(prefix) ? wanted.slice(prefix.length) : null;
  return (position) => rests[position] === rest;
}

export function packNames(entries: readonly NameEntry[]): PackedNames {
  let end = 0;
  const columns: Columns = {
    nameEnds: entries.map(({ nameSort }) => {
      end += nameSort.length;
      return end;
    }),
    ids: packTexts(entries.map(({ id }) => id)),
    playlistKeys: packTexts(entries.map(({ playlistKey }) => playlistKey)),
    types: packTexts(entries.map(({ type = '' }) => type)),
    sorts: entries.map(({ sort }) => sort),
    addedTimes: entries.map(({ addedMissing, addedSort }) => (addedMissing ? null : addedSort)),
  };
  return { names: entries.map(({ nameSort }) => nameSort).join(''), columns: JSON.stringify(columns) };
}

/** Returns those entries of a `PackedNames` that pass the filter. Without a filter, returns all of them. */
export type NamePage = (filter?: NameFilter) => NameEntry[];

export function openNamePage(packed: PackedNames): NamePage {
  let columns: Columns | undefined;
  return ({ query = '', playlistKey, type } = {}) => {
    if (!packed.names.includes(query)) return [];
    columns ??= JSON.parse(packed.columns) as Columns;
    const { nameEnds, ids, playlistKeys, types, sorts, addedTimes } = columns;
    const isInPlaylist = createTextTest(playlistKeys, playlistKey);
    const isOfType = createTextTest(types, type);

    const entries: NameEntry[] = [];
    for (let position = 0; position < nameEnds.length; position += 1) {
      if (!isInPlaylist(position) || !isOfType(position)) continue;
      const nameSort = packed.names.slice(position > 0 ? nameEnds[position - 1] : 0, nameEnds[position]);
      if (!nameSort.includes(query)) continue;
      entries.push({
        id: textAt(ids, position),
        nameSort,
        playlistKey: playlistKey ?? textAt(playlistKeys, position),
        type: type ?? textAt(types, position),
        sort: sorts[position] ?? 0,
        addedMissing: addedTimes[position] === null ? 1 : 0,
        addedSort: addedTimes[position] ?? 0,
      });
    }
    return entries;
  };
}
