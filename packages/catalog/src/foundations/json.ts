/** A list is parsed in pieces of about this many characters, each in a few milliseconds. */
const pieceLength = 262_144;

/**
 * Parses a JSON text while it arrives. A long list of objects is parsed piece by piece, because parsing
 * 100,000 channels at once would block the interface for a good part of a second.
 *
 * A piece ends at a "},{". If that was inside an item, the piece isn't valid JSON, and is tried again when it
 * is twice as long.
 */
export const parseJson = async (pieces: AsyncIterable<string>): Promise<unknown> => {
  const items: unknown[] = [];
  const boundary = /\}\s*,\s*(?=\{)/g;
  let isList: boolean | undefined;
  // The text that isn't parsed yet. When the parsed start of a list is removed, a "[" is put before the rest,
  // so that it is valid JSON again.
  let text = '';
  let length = pieceLength;

  for await (const piece of pieces) {
    text += piece;
    if (text.length <= length) continue;
    isList ??= /^\s*\[/.test(text);
    if (!isList) continue;

    boundary.lastIndex = length;
    const end = boundary.exec(text);
    if (!end) continue;
    const list = parseList(`${text.slice(0, end.index + 1)}]`);
    if (list) {
      for (const item of list) items.push(item);
      text = `[${text.slice(boundary.lastIndex)}`;
      length = pieceLength;
    } else {
      length *= 2;
    }
  }

  const rest: unknown = JSON.parse(text);
  return items.length > 0 ? items.concat(rest) : rest;
};

const parseList = (text: string): unknown[] | null => {
  try {
    return JSON.parse(text);
  } catch {
    return null;
  }
};
