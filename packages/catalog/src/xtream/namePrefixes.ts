/*
 * Many providers put the same tag, such as "EN - ", before the names of all channels or films in a category.
 * These functions remove it, because it makes the names harder to read.
 */

interface NamedItem {
  readonly name: string;
  readonly playlistId: string | null;
}

const separators = [' - ', ': ', ' | ', ' · ', ' – '];
const shortestPrefix = 3;
/**
 * Matches a prefix that may end in the middle of a word: after a letter or digit, or after a sign such as the
 * hyphen in "Spider-Man" or the apostrophe in "Ocean's".
 */
const endsInWord = /(?:[\p{L}\p{M}\p{N}]|\p{Ll}[-.'’])$/u;

/**
 * If the first three names share a prefix, removes it from all names. `scope` says whether names are compared
 * within the whole list or within each playlist.
 */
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

/** Returns the tag that all `names` begin with, or "" when there is none. */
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
    // Without a separator, only words in capitals are a tag: "4K UHD" is one, "Alvin And The" begins a title.
    return /\p{Ll}/u.test(words) ? '' : words;
  }
  return endsInWord.test(run) ? '' : run;
};

const sharedPrefix = (left: string, right: string): string => {
  let length = 0;
  while (length < left.length && left[length] === right[length]) length += 1;
  // Two different emoji may begin with the same half character. It is cut off, because half an emoji can't be
  // shown.
  return left.slice(0, length).replace(/[\uD800-\uDBFF]$/, '');
};

/** Removes the prefix from a name. A name that has nothing else stays as it is. */
export const stripCommonPrefix = (name: string, prefix: string): string => {
  if (!prefix || name.slice(0, prefix.length).toLowerCase() !== prefix.toLowerCase()) return name;
  const rest = name.slice(prefix.length);
  const isCutOutOfWord = endsInWord.test(prefix) && !/^\s/.test(rest);
  return isCutOutOfWord ? name : rest.trim() || name;
};
