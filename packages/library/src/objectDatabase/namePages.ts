import type { AssetRow } from './rows';

/** What a name search needs of an asset's or a series' row: to find it, to place it and to fetch it. */
export type NameEntry = Pick<
  AssetRow,
  'id' | 'nameSort' | 'playlistKey' | 'sort' | 'addedMissing' | 'addedSort'
> & { readonly type?: string };

/** Entries as two texts, which are read from the disk many times as fast as so many objects. */
export interface PackedNames {
  /** All names in a row: most pages are passed over after one look at this. */
  readonly names: string;
  /** `Columns` as JSON. */
  readonly columns: string;
}

/** Texts without the beginning that they share, which is most of an id. */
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

/** Which entries are wanted. A field that is absent takes all. */
export interface NameFilter {
  /** Lower-cased already. */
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

/** Tells by its position whether a text is the wanted one, without putting the texts together. */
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

/** Gives the entries of one page that pass a filter. */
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
