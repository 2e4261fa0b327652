import { floorPositive, isRecord } from '@qelvo/common';

/*
 * These functions read values that come from servers and M3U lists, and never throw an error. A number can
 * arrive as a text, and a field can be missing or have another type.
 */

export type JsonRecord = Readonly<Record<string, unknown>>;

/** Returns the value if it is a JSON object, else an empty object. */
export const asRecord = (value: unknown): JsonRecord => (isRecord(value) ? value : {});

export const asList = (value: unknown): readonly unknown[] => (Array.isArray(value) ? value : []);

export const resolveLossyString = (value: unknown): string | null => {
  if (typeof value === 'string') return value;
  return typeof value === 'number' || typeof value === 'boolean' ? String(value) : null;
};

/** Returns a whole number: 12 for "12.9", 1 for "1e5", 0 for whatever can't be read. */
export const resolveLossyInt = (value: unknown): number => {
  let number = Number.NaN;
  if (typeof value === 'number') {
    number = Math.floor(value);
  } else if (typeof value === 'string') {
    number = Number.parseInt(value, 10);
    if (Number.isNaN(number)) number = Math.floor(Number.parseFloat(value));
  }
  return Number.isFinite(number) ? number : 0;
};

export const resolveBooleanishInt = (value: unknown): number =>
  typeof value === 'boolean' ? Number(value) : resolveLossyInt(value);

/** Returns the stream formats trimmed and in lower case, without empty and repeated ones. */
export const parseAllowedFormats = (input: string | readonly unknown[] | null | undefined): string[] => {
  const entries = typeof input === 'string' ? input.split(',') : (input ?? []);
  const formats = entries.map((entry) => String(entry).trim().toLowerCase());
  return [...new Set(formats)].filter((format) => format !== '');
};

export const serializeAllowedFormats = (formats: string | readonly unknown[] | null | undefined) =>
  parseAllowedFormats(formats).join(',');

/**
 * Returns the milliseconds since the epoch for a text such as "2024-03-05", "2024-03-05T19:30Z" or
 * "2024-03-05 19:30:00", else NaN. The pattern is checked first, because `Date.parse` also reads texts such
 * as "Channel 5" as dates.
 */
export const parseDateText = (text: string): number =>
  /^\d{4}-\d{2}-\d{2}([T ]|$)/.test(text) ? Date.parse(text) : Number.NaN;

/** Returns the value rounded down if it is a positive finite number, else the fallback. */
export const resolvePositiveInt = (value: unknown, fallback: number): number =>
  floorPositive(value) ?? fallback;
