// The host and the page exchange JSON texts. Values that JSON would drop or change become `Tagged` records.
const tag = '$qelvo';

interface Tagged {
  readonly [tag]: 'undefined' | 'number' | 'date' | 'bytes';
  readonly text: string;
}

function pack(value: unknown): unknown {
  if (value === undefined) return { [tag]: 'undefined', text: '' };
  if (typeof value === 'number' && !Number.isFinite(value)) return { [tag]: 'number', text: String(value) };
  if (value instanceof Date) return { [tag]: 'date', text: String(value.getTime()) };
  if (value instanceof Uint8Array) {
    return { [tag]: 'bytes', text: btoa(Array.from(value, (byte) => String.fromCharCode(byte)).join('')) };
  }
  if (typeof value === 'function' || typeof value === 'symbol')
    throw new Error('An object could not be cloned.');
  return value;
}

function unpack({ [tag]: kind, text }: Tagged): unknown {
  if (kind === 'number') return Number(text);
  if (kind === 'date') return new Date(Number(text));
  if (kind === 'bytes') return Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
  return undefined;
}

const isTagged = (value: unknown): value is Tagged =>
  typeof value === 'object' && value !== null && tag in value;

export function encode(value: unknown): string {
  // `JSON.stringify` has already turned a date into a text when it calls this function. `this[key]` is still
  // the date.
  return JSON.stringify(value, function (this: Record<string, unknown>, key) {
    return pack(this[key]);
  });
}

export function decode(text: string): unknown {
  return JSON.parse(text, (_key, value) => (isTagged(value) ? unpack(value) : value));
}
