export const extInfMark = '#EXTINF:';

/** What the `#EXTINF` line says about the entry whose URL follows. */
export interface EntryDescription {
  readonly title: string;
  readonly groupTitle: string;
  readonly logoUrl: string;
  /** The channel's id in a TV guide. Some M3U lists have the guide's URL here instead. */
  readonly xmltvId: string | null;
}

/** Reads a line such as `#EXTINF:-1 tvg-id="one" group-title="News",Channel One`. */
export const parseExtInfLine = (line: string): EntryDescription => {
  const comma = findFirstUnquotedComma(line);
  const isBroken = hasOddQuoteBeforeTitle(line, comma);
  const titleComma = isBroken && line.includes(',') ? line.lastIndexOf(',') : comma;
  const attributes = parseM3uAttributes(
    line.slice(extInfMark.length, titleComma),
    isBroken ? unclosedAttribute : attribute,
  );
  const xmltvId = attributes.get('tvg-id');
  return {
    title: line.slice(titleComma + 1).trim() || (attributes.get('tvg-name') ?? '').trim(),
    groupTitle: (attributes.get('group-title') ?? '').trim(),
    logoUrl: (attributes.get('tvg-logo') ?? '').trim(),
    xmltvId: xmltvId ? xmltvId.trim() : null,
  };
};

const attributeStart = /\s*[\w-]+="/y;

/**
 * Returns the position of the comma before the title, or the line's length if there is none. Commas between
 * the attributes, which some lists have, don't count.
 */
const findFirstUnquotedComma = (line: string): number => {
  let isQuoted = false;
  let quote = line.indexOf('"');
  for (let comma = line.indexOf(','); comma >= 0; comma = line.indexOf(',', comma + 1)) {
    for (; quote >= 0 && quote < comma; quote = line.indexOf('"', quote + 1)) {
      if (line[quote - 1] !== '\\') isQuoted = !isQuoted;
    }
    attributeStart.lastIndex = comma + 1;
    if (!isQuoted && !attributeStart.test(line)) return comma;
  }
  return line.length;
};

/**
 * True if the attributes have one quote too few or too many, so that the search above has found a wrong comma
 * or none.
 */
const hasOddQuoteBeforeTitle = (line: string, comma: number): boolean =>
  (comma === line.length || line.includes('",', comma)) && line.split(/(?<!\\)"/).length % 2 === 0;

// Each name is tried only from its first letter. Otherwise a line of a million letters would take minutes.
const attribute = /(?<![\w-])([\w-]+)="([^"]*)"/g;
/** A value that lacks its closing quote ends where the next attribute begins. */
const unclosedAttribute = /(?<![\w-])([\w-]+)="([^"]*?)(?:"|$|(?=\s[\w-]+="))/g;

const parseM3uAttributes = (text: string, pattern: RegExp): Map<string, string> => {
  const attributes = new Map<string, string>();
  for (let match = pattern.exec(text); match; match = pattern.exec(text)) {
    attributes.set((match[1] ?? '').toLowerCase(), match[2] ?? '');
  }
  return attributes;
};
