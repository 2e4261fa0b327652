import { parseDateText } from '@qelvo/catalog';
import type { ContentType } from '@qelvo/library';

/*
 * Qelvo's iOS edition reads and writes the same backups, and its older versions wrote numbers and booleans as
 * texts. These functions understand both forms. For a value that can't be read they return a default or null,
 * and never throw an error.
 */

export function normalizeNullableString(value: unknown): string | null {
  if (typeof value === 'number' || typeof value === 'boolean') return String(value);
  const text = typeof value === 'string' ? value.trim() : '';
  return text === '' || text.toLowerCase() === 'null' ? null : text;
}

export const resolveText = (value: unknown): string => normalizeNullableString(value) ?? '';

function readNumber(value: unknown): number | null {
  const number = typeof value === 'string' && value.trim() !== '' ? Number(value) : value;
  return typeof number === 'number' && Number.isFinite(number) ? number : null;
}

export const resolveBackupInt = (value: unknown, fallback = 0): number =>
  Math.floor(readNumber(value) ?? fallback);

export const resolveLossyFloat = (value: unknown): number => readNumber(value) ?? 0;

/** Returns `fallback` for a number that doesn't fit into 32 bits, because the iOS edition can't store it. */
export function resolveIosInt(value: unknown, fallback = 0): number {
  const number = resolveBackupInt(value, fallback);
  return number >= -(2 ** 31) && number < 2 ** 31 ? number : fallback;
}

export const resolveIosOptionalXtreamId = (value: unknown): number | null =>
  Math.max(0, resolveIosInt(value)) || null;

export const resolveIosPlaylistXtreamId = (value: unknown): number => resolveIosOptionalXtreamId(value) ?? 0;

/** Returns `value` if it is a positive number, else the entry's `position` in its list, counted from 1. */
export function resolveIosSort(value: unknown, position: number): number {
  const sort = resolveIosInt(value);
  return sort > 0 ? sort : position;
}

/** A number above this is a time in milliseconds instead of seconds. */
const latestEpochSeconds = 9_999_999_999;

const normalizeEpochSeconds = (time: number) =>
  Math.floor(time > latestEpochSeconds ? time / 1000 : Math.max(0, time));

export function resolveEpochSeconds(value: unknown): number {
  const time = readNumber(value);
  if (time !== null) return normalizeEpochSeconds(time);
  return Math.floor(parseDateText(resolveText(value)) / 1000) || 0;
}

export function resolveBoolean(value: unknown, fallback: boolean): boolean {
  if (typeof value === 'number') return value !== 0;
  const text = resolveText(value).toLowerCase();
  if (['true', '1', 'yes'].includes(text)) return true;
  return ['false', '0', 'no'].includes(text) ? false : fallback;
}

const typesByCode: readonly ContentType[] = ['live', 'movie', 'serie'];

export const mapLibraryTypeToIosType = (type: ContentType): number => typesByCode.indexOf(type);

export const mapIosTypeToLibraryType = (code: unknown): ContentType =>
  typesByCode[resolveBackupInt(code)] ?? 'live';

/** A built-in icon with a name of two letters is a country's flag. */
export const isTwoLetterFlag = (icon: string): boolean => /^[a-z]{2}$/i.test(icon);
