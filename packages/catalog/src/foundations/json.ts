/** Below this many characters a text is parsed at once, in a few milliseconds. */
const pieceLength = 262_144;

/**
 * Parses a JSON text; a long list of objects piece by piece, since a panel's list of 100,000 channels
 * would block the interface for a good part of a second.
 *
 * A piece ends at a "},{" somewhere after its minimum length. When that was inside an item, the piece
 * isn't valid on its own, and is tried again at twice the length.
 */
export function* parseJsonInPieces(text: string): Generator<void, unknown> {
  const start = /^\s*\[/.exec(text)?.[0].length;
  if (start === undefined || text.length <= pieceLength) return JSON.parse(text);

  const items: unknown[] = [];
  const boundary = /\}\s*,\s*(?=\{)/g;
  let position = start;
  let length = pieceLength;
  for (;;) {
    boundary.lastIndex = position + length;
    const end = boundary.exec(text);
    if (!end) break;
    const piece = parsePiece(text.slice(position, end.index + 1));
    if (piece) {
      for (const item of piece) items.push(item);
      position = boundary.lastIndex;
      length = pieceLength;
    } else {
      length *= 2;
    }
    yield;
  }
  const rest: unknown[] = JSON.parse(`[${text.slice(position)}`);
  for (const item of rest) items.push(item);
  return items;
}

const parsePiece = (text: string): unknown[] | null => {
  try {
    return JSON.parse(`[${text}]`);
  } catch {
    return null;
  }
};
