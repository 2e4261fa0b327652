import {
  type DataRange,
  findBytes,
  readBigEndian,
  readUint32,
  readUnsignedInteger,
  readUtf8,
} from '../bytes';
import { mkvIdCluster, mkvIdEbmlHeader } from './ids';

export interface EbmlElementRange extends DataRange {
  readonly id: number;
  readonly elementStart: number;
}

const unknownSize = Number.MAX_SAFE_INTEGER;

export const looksLikeMkv = (bytes: Uint8Array) => readUint32(bytes, 0) === mkvIdEbmlHeader;

/**
 * Reads an integer of 1 to 8 bytes, whose first bits tell its length. `keepMarkerBit` is true for an
 * element's id, where these bits are a part of the value.
 */
export function readEbmlVint(bytes: Uint8Array, offset: number, keepMarkerBit = false) {
  const first = bytes[offset];
  if (!first) return null;
  const length = Math.clz32(first) - 23;
  const end = offset + length;
  if (end > bytes.length) return null;
  const valueBits = 0xff >> length;
  const lead = keepMarkerBit ? first : first & valueBits;
  if (lead === valueBits && bytes.subarray(offset + 1, end).every((byte) => byte === 0xff)) {
    return { value: unknownSize, length };
  }
  const value = readBigEndian(bytes, offset + 1, end, lead);
  return Number.isSafeInteger(value) ? { value, length } : null;
}

export function readEbmlSignedVint(bytes: Uint8Array, offset: number) {
  const unsigned = readEbmlVint(bytes, offset);
  return unsigned && { ...unsigned, value: unsigned.value - (2 ** (7 * unsigned.length - 1) - 1) };
}

export function readEbmlElementIdValue(bytes: Uint8Array, { dataStart, dataEnd }: DataRange) {
  const id = readEbmlVint(bytes, dataStart, true);
  return id && dataStart + id.length <= dataEnd ? id.value : null;
}

function readHeader(bytes: Uint8Array, offset: number, bound: number) {
  const id = offset < bound ? readEbmlVint(bytes, offset, true) : null;
  const size = id && readEbmlVint(bytes, offset + id.length);
  if (!id || !size) return null;
  const dataStart = offset + id.length + size.length;
  return dataStart > bound ? null : { id: id.value, dataStart, size: size.value };
}

/** In a recording of a live stream the clusters have no size, and each ends where the next one begins. */
function findOpenClusterEnd(bytes: Uint8Array, dataStart: number, bound: number) {
  let at = dataStart;
  for (let child = readHeader(bytes, at, bound); child; child = readHeader(bytes, at, bound)) {
    if (child.id === mkvIdCluster) return at;
    at = child.dataStart + child.size;
  }
  return bound;
}

/** An element that goes past `bound` is cut there, because usually only a part of the file has been read. */
function readElement(bytes: Uint8Array, elementStart: number, bound: number): EbmlElementRange | null {
  const header = readHeader(bytes, elementStart, bound);
  if (!header) return null;
  const { id, dataStart, size } = header;
  const isOpenCluster = id === mkvIdCluster && size === unknownSize;
  const dataEnd = isOpenCluster
    ? findOpenClusterEnd(bytes, dataStart, bound)
    : Math.min(dataStart + size, bound);
  return { id, elementStart, dataStart, dataEnd };
}

/**
 * Reads the element that seems to begin at `offset`. A size of 0 is probably damage, so the element is then
 * read up to `bound`.
 */
export function readEbmlElementAt(bytes: Uint8Array, offset: number, bound = bytes.length) {
  const element = readElement(bytes, offset, bound);
  return element && element.dataEnd === element.dataStart ? { ...element, dataEnd: bound } : element;
}

export function* iterateEbmlElements(bytes: Uint8Array, { dataStart, dataEnd }: DataRange) {
  let element = readElement(bytes, dataStart, dataEnd);
  while (element) {
    yield element;
    element = readElement(bytes, element.dataEnd, dataEnd);
  }
}

export function findEbmlChildren(bytes: Uint8Array, parent: DataRange, id: number) {
  const children: EbmlElementRange[] = [];
  for (const child of iterateEbmlElements(bytes, parent)) if (child.id === id) children.push(child);
  return children;
}

/**
 * Returns functions that find a child of `parent` by its id and read its value. When two children have the same
 * id, the later one counts.
 */
export function readEbmlFields(bytes: Uint8Array, parent: DataRange) {
  const fields = new Map<number, DataRange>();
  for (const child of iterateEbmlElements(bytes, parent)) fields.set(child.id, child);
  const readWith =
    <Value>(read: (bytes: Uint8Array, start: number, end: number) => Value) =>
    (id: number) => {
      const field = fields.get(id);
      return field ? read(bytes, field.dataStart, field.dataEnd) : null;
    };
  return {
    get: (id: number) => fields.get(id),
    integer: readWith(readUnsignedInteger),
    text: readWith(readUtf8),
  };
}

/** Finds elements by the four bytes of their id, for a file whose structure is too damaged to be followed. */
export function findEbmlElementRanges(bytes: Uint8Array, id: number, maxMatches: number) {
  const pattern = [24, 16, 8, 0].map((shift) => (id >> shift) & 0xff);
  const found: EbmlElementRange[] = [];
  for (const offset of findBytes(bytes, pattern)) {
    const element = readEbmlElementAt(bytes, offset);
    if (element && found.push(element) >= maxMatches) break;
  }
  return found;
}
