/*
 * Panels often begin every name of a category with the same tag ("EN - "). It tells nothing there and hides
 * the names, so it is removed.
 */

interface NamedItem {
  readonly name: string;
  readonly playlistId: string | null;
}

const separators = [' - ', ': ', ' | ', ' · ', ' – '];
const shortestPrefix = 3;
/** Also "Spider-" and "Ocean'" end inside a word. */
const endsInWord = /(?:[\p{L}\p{M}\p{N}]|\p{Ll}[-.'’])$/u;

/** Removes from each name the prefix that the first names share, of the whole list or of the item's playlist. */
export function* normalizeNamePrefixes<Item extends NamedItem>(
  items: readonly Item[],
  scope: 'list' | 'playlist',
): Generator<void, Item[]> {
  const groupOf = (item: Item) => (scope === 'playlist' ? item.playlistId : null);

  const firstNames = new Map<string | null, string[]>();
  for (const item of items) {
    const names = firstNames.get(groupOf(item));
    if (!names) firstNames.set(groupOf(item), [item.name]);
    else if (names.length < 3) names.push(item.name);
    yield;
  }
  const prefixes = new Map([...firstNames].map(([group, names]) => [group, commonPrefixCandidate(names)]));

  const result: Item[] = [];
  for (const item of items) {
    const name = stripCommonPrefix(item.name, prefixes.get(groupOf(item)) ?? '');
    result.push(name === item.name ? item : { ...item, name });
    yield;
  }
  return result;
}

/** The prefix to remove from names that begin like these, or "". */
export const commonPrefixCandidate = (names: readonly string[]): string => {
  const [first, ...others] = names.map((name) => name.trim()).filter((name) => name !== '');
  if (first === undefined || others.length === 0) return '';
  const run = others.reduce(sharedPrefix, first);
  if (run.length < shortestPrefix) return '';

  for (const separator of separators) {
    const position = run.lastIndexOf(separator);
    const prefix = position < 0 ? '' : run.slice(0, position + separator.length).trim();
    if (prefix.length >= shortestPrefix) return prefix;
  }
  const words = /^.*[ \t]/s.exec(run)?.[0].trim() ?? '';
  if (words.length >= shortestPrefix || /\s$/.test(run)) {
    // A blank alone says little: "4K UHD" is a tag, "Alvin And The" is the beginning of a title.
    return /\p{Ll}/u.test(words) ? '' : words;
  }
  return endsInWord.test(run) ? '' : run;
};

const sharedPrefix = (left: string, right: string): string => {
  let length = 0;
  while (length < left.length && left[length] === right[length]) length += 1;
  // Flags of different countries share their first half: an emoji must not be cut in two.
  return left.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');
};

/** A name that is nothing but the prefix keeps it. */
export const stripCommonPrefix = (name: string, prefix: string): string => {
  if (!prefix || name.slice(0, prefix.length).toLowerCase() !== prefix.toLowerCase()) return name;
  const rest = name.slice(prefix.length);
  const isCutOutOfWord = endsInWord.test(prefix) && !/^\s/.test(rest);
  return isCutOutOfWord ? name : rest.trim() || name;
};
