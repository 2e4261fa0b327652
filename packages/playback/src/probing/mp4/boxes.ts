import { type DataRange, findBytes, readAscii, readUint32, readUint64 } from '../bytes';

interface Mp4BoxDescriptor extends DataRange {
  readonly type: string;
}

/** A box begins with 4 bytes for its size and 4 bytes for its type. */
const headerBytes = 8;
const typeOffset = 4;
/** Two values of the size field that don't mean a size. */
const runsToTheEnd = 0;
const hasLongSize = 1;

/** Reads the box at `offset`. Null unless the whole box lies before `containerEnd`. */
function readMp4Box(bytes: Uint8Array, offset: number, containerEnd: number): Mp4BoxDescriptor | null {
  const shortSize = readUint32(bytes, offset);
  const dataStart = offset + headerBytes + (shortSize === hasLongSize ? 8 : 0);
  const size = shortSize === hasLongSize ? (readUint64(bytes, offset + headerBytes) ?? 0) : shortSize;
  const dataEnd = shortSize === runsToTheEnd ? containerEnd : offset + size;
  if (dataEnd < dataStart || dataEnd > containerEnd) return null;
  return { type: readAscii(bytes, offset + typeOffset, 4), dataStart, dataEnd };
}

function* iterateMp4Boxes(bytes: Uint8Array, { dataStart, dataEnd }: DataRange) {
  let box = readMp4Box(bytes, dataStart, dataEnd);
  while (box) {
    yield box;
    box = readMp4Box(bytes, box.dataEnd, dataEnd);
  }
}

export function findMp4ChildBoxes(bytes: Uint8Array, parent: DataRange, type: string) {
  const children: Mp4BoxDescriptor[] = [];
  for (const box of iterateMp4Boxes(bytes, parent)) if (box.type === type) children.push(box);
  return children;
}

/** Follows `path` down from box to box, and takes the first child of each type. */
export const findMp4ChildBox = (bytes: Uint8Array, parent: DataRange, ...path: readonly string[]) =>
  path.reduce<DataRange | undefined>((box, type) => box && findMp4ChildBoxes(bytes, box, type)[0], parent);

/**
 * Returns where the first box of this type seems to begin, or null. Searches for the type's letters, because
 * `bytes` may be the end of a file and begin in the middle of a box.
 */
export function findMp4BoxStart(bytes: Uint8Array, type: string) {
  const letters = [...type].map((letter) => letter.charCodeAt(0));
  const [typeStart] = findBytes(bytes, letters, typeOffset);
  return typeStart === undefined ? null : typeStart - typeOffset;
}

export const containsMp4BoxType = (bytes: Uint8Array, type: string) => findMp4BoxStart(bytes, type) !== null;

export const looksLikeMp4 = (bytes: Uint8Array) =>
  ['moov', 'free', 'wide'].includes(readAscii(bytes, typeOffset, 4)) || containsMp4BoxType(bytes, 'ftyp');
