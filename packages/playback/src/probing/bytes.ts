// Functions that read big-endian numbers and texts from bytes. In a number, bytes after the end of the array
// count as 0, but `readUint64` then returns null.

/** The bytes of an array from `dataStart` up to `dataEnd`, which isn't included. */
export interface DataRange {
  readonly dataStart: number;
  readonly dataEnd: number;
}

export const wholeOf = (bytes: Uint8Array): DataRange => ({ dataStart: 0, dataEnd: bytes.length });

/** JavaScript can hold every integer of up to this many bytes exactly. */
const maxIntegerBytes = 6;
const utf8 = new TextDecoder();

/**
 * Reads the bytes from `start` up to `end`, which isn't included, as a big-endian number. `value` can hold
 * the part of the number that was read before.
 */
export function readBigEndian(bytes: Uint8Array, start: number, end: number, value = 0) {
  let sum = value;
  for (let at = start; at < end; at++) sum = sum * 256 + (bytes[at] ?? 0);
  return sum;
}

export const readUint16 = (bytes: Uint8Array, offset: number) => readBigEndian(bytes, offset, offset + 2);
export const readInt16 = (bytes: Uint8Array, offset: number) => (readUint16(bytes, offset) << 16) >> 16;
export const readUint32 = (bytes: Uint8Array, offset: number) => readBigEndian(bytes, offset, offset + 4);

export function readUint64(bytes: Uint8Array, offset: number) {
  if (offset < 0 || offset + 8 > bytes.length) return null;
  const value = readBigEndian(bytes, offset, offset + 8);
  return Number.isSafeInteger(value) ? value : null;
}

export const readUnsignedInteger = (bytes: Uint8Array, start: number, end: number) =>
  end > start && end - start <= maxIntegerBytes ? readBigEndian(bytes, start, end) : null;

export const readUtf8 = (bytes: Uint8Array, start: number, end: number) =>
  utf8.decode(bytes.subarray(start, end)).replaceAll('\0', '').trim() || null;

export const readAscii = (bytes: Uint8Array, offset: number, length: number) =>
  offset < 0 || offset + length > bytes.length
    ? ''
    : String.fromCharCode(...bytes.subarray(offset, offset + length));

const matchesBytes = (bytes: Uint8Array, offset: number, expected: readonly number[]) =>
  expected.every((byte, index) => bytes[offset + index] === byte);

/** Yields every offset, from `from` on, at which the bytes match `pattern`. */
export function* findBytes(bytes: Uint8Array, pattern: readonly number[], from = 0) {
  const [first = 0] = pattern;
  for (let at = bytes.indexOf(first, from); at >= 0; at = bytes.indexOf(first, at + 1)) {
    if (matchesBytes(bytes, at, pattern)) yield at;
  }
}

export function concatBytes(pieces: readonly Uint8Array[]) {
  const joined = new Uint8Array(pieces.reduce((length, piece) => length + piece.length, 0));
  let at = 0;
  for (const piece of pieces) {
    joined.set(piece, at);
    at += piece.length;
  }
  return joined;
}
