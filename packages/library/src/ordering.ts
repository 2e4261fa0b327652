import type { LibrarySortOption } from './database';
import type { Asset, GuideEntry, Playlist, Provider, Series } from './records';

/** A time above this number is in milliseconds, not in seconds. */
const greatestSeconds = 9_999_999_999;

const collator = new Intl.Collator(undefined, { sensitivity: 'base' });

/** Orders texts as the user's language does; case and accents make no difference. */
export const compareStrings = (left: string, right: string): number => collator.compare(left, right);

/** Returns a name in the form in which the indexes of IndexedDB hold it. */
export const normalizeSortText = (value: string | null | undefined): string =>
  value ? String(value).toLowerCase() : '';

/** Compares by code units, as IndexedDB orders its keys. */
export const compareKeyTexts = (left: string, right: string): number =>
  left < right ? -1 : Number(left > right);

const toSeconds = (value: number): number => (value > greatestSeconds ? Math.floor(value / 1000) : value);

const parseDateSeconds = (text: string): number | null => {
  const milliseconds = Date.parse(text);
  return Number.isNaN(milliseconds) ? null : Math.floor(milliseconds / 1000);
};

/** Returns the time when an item was added, in seconds since the epoch, or null when it has none. */
export function resolveSortableAddedAt(value: unknown): number | null {
  if (typeof value === 'number') return Number.isFinite(value) ? toSeconds(value) : null;
  if (typeof value !== 'string') return null;
  const text = value.trim();
  if (text === '') return null;
  const number = Number(text);
  if (Number.isFinite(number)) return toSeconds(number);
  return parseDateSeconds(text) ?? (text.includes('T') ? null : parseDateSeconds(text.replace(' ', 'T')));
}

type Positioned = Pick<Playlist, 'sort' | 'name' | 'id'>;

export const comparePositions = (left: Positioned, right: Positioned): number =>
  left.sort - right.sort ||
  compareStrings(left.name ?? '', right.name ?? '') ||
  compareStrings(left.id, right.id);

type Item = Asset | Series;

const compareNames = (left: Item, right: Item): number =>
  compareKeyTexts(normalizeSortText(left.name), normalizeSortText(right.name));

/** Items without an `addedAt` come last in both directions. */
function compareAdded(left: Item, right: Item, direction: 1 | -1): number {
  const leftAdded = resolveSortableAddedAt(left.addedAt);
  const rightAdded = resolveSortableAddedAt(right.addedAt);
  if (leftAdded === null || rightAdded === null)
    return Number(leftAdded === null) - Number(rightAdded === null);
  return (leftAdded - rightAdded) * direction;
}

const itemComparisons: Readonly<Record<LibrarySortOption, (left: Item, right: Item) => number>> = {
  'name-asc': compareNames,
  'name-desc': (left, right) => compareNames(right, left),
  'added-asc': (left, right) => compareAdded(left, right, 1),
  'added-desc': (left, right) => compareAdded(left, right, -1),
};

/**
 * Sorts like the database's indexes, because the first items of a list may be read from memory and the later
 * ones from the database.
 */
export function sortPlaylistItemsForQuery<T extends Item>(
  items: readonly T[],
  sortOption?: LibrarySortOption | null,
): T[] {
  const compare = sortOption && itemComparisons[sortOption];
  return items.toSorted(
    (left, right) =>
      compare?.(left, right) ||
      left.sort - right.sort ||
      compareNames(left, right) ||
      compareKeyTexts(left.id, right.id),
  );
}

const startOf = (entry: GuideEntry): number => Date.parse(entry.startAt) || 0;

export const sortProviders = (providers: readonly Provider[]): Provider[] =>
  providers.toSorted((left, right) => compareStrings(left.name, right.name));

export const sortPlaylists = (playlists: readonly Playlist[]): Playlist[] =>
  playlists.toSorted(comparePositions);

export const sortAssets = (assets: readonly Asset[]): Asset[] => assets.toSorted(comparePositions);

export const sortSeries = (series: readonly Series[]): Series[] => series.toSorted(comparePositions);

export const sortEpisodes = (episodes: readonly Asset[]): Asset[] =>
  episodes.toSorted(
    (left, right) => (left.season ?? 0) - (right.season ?? 0) || comparePositions(left, right),
  );

export const sortGuides = (entries: readonly GuideEntry[]): GuideEntry[] =>
  entries.toSorted(
    (left, right) =>
      startOf(left) - startOf(right) ||
      compareStrings(left.title, right.title) ||
      compareStrings(left.id, right.id),
  );
