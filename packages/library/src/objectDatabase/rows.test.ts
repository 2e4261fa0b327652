/*
 * Checks how added times are read, how names are mirrored for the descending order, and that
 * records survive the way into a row and back.
 */
import { expect, it } from 'vitest';
import { resolveSortableAddedAt } from '../ordering';
import { isSeriesRecord } from '../records';
import { createAsset, createGuideEntry, createPlaylist, createSeries } from '../testing/records';
import {
  fromAssetRow,
  fromGuideRow,
  fromPlaylistRow,
  fromSeriesRow,
  normalizeDescendingSortText,
  toAssetRow,
  toGuideRow,
  toPlaylistRow,
  toSeriesRow,
} from './rows';

/**
 * A time without a zone is read as local time, so the expected value depends on the zone of the
 * machine. Month 0 is January.
 */
const localSeconds = new Date(2024, 0, 2, 10).getTime() / 1000;

// The largest ten-digit number still counts as seconds, while the thirteen-digit one is read as
// milliseconds and rounded down.
it.each([
  [0, 0],
  [9_999_999_999, 9_999_999_999],
  [1_700_000_000_999, 1_700_000_000],
  [' 1700000000 ', 1_700_000_000],
  ['2024-01-02 10:00:00', localSeconds],
  ['2024-01-02T10:00:00Z', 1_704_189_600],
  ['soon', null],
  ['', null],
  [Number.NaN, null],
  [null, null],
])('reads the added time %j as %j', (value, seconds) => {
  expect(resolveSortableAddedAt(value)).toBe(seconds);
});

it('turns names round for the descending order', () => {
  // "a" is 0x61, and 0xffff - 0x61 is 0xff9e, so the capital letter was lowered first.
  expect(normalizeDescendingSortText('Ab')).toBe('\uff9e\uff9d\uffff');
  expect(normalizeDescendingSortText('')).toBe('\uffff');
});

it('gives back records without index fields and strays', () => {
  const asset = createAsset({ id: 'a', season: 0, addedAt: 0 });
  expect(fromAssetRow({ ...toAssetRow(asset), ...{ stray: 1 } })).toStrictEqual(asset);
  const category = createPlaylist({ id: 'list' });
  expect(fromPlaylistRow(toPlaylistRow(category))).toStrictEqual(category);
  // "never" can't be parsed, but only `startAtMs` falls back to 0. The text itself has to come
  // back unchanged.
  const entry = createGuideEntry({ id: 'g', channelId: null, startAt: 'never' });
  expect(fromGuideRow(toGuideRow(entry))).toStrictEqual(entry);

  // Without `sourceSeriesId`, the row looks like one that was stored before the field existed.
  const { sourceSeriesId: _, ...series } = createSeries({ id: 's' });
  const read = fromSeriesRow(toSeriesRow(series as typeof series & { sourceSeriesId: null }));
  expect(read.sourceSeriesId).toBeNull();
  expect([isSeriesRecord(read), isSeriesRecord(asset), isSeriesRecord(null)]).toEqual([true, false, false]);
});
