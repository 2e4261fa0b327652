// @vitest-environment happy-dom
import { createTmdbNoMatchPayload, type TmdbEnrichmentService, type TmdbPayload } from '@qelvo/catalog';
import { createAsset, createSeries } from '@qelvo/library/testing';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { createTestBrowse, type TestBrowseOptions } from '../testing/createTestBrowse';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const wait = (ms: number) => vi.advanceTimersByTimeAsync(ms);

const match = (language: string): TmdbPayload => ({
  ...createTmdbNoMatchPayload(language),
  tmdbMatchStatus: 'matched',
  tmdbId: 7,
  tmdbOverview: `Story in ${language}`,
});

/** Opens a playlist with the films "a" to "d". Film "d" is locked. */
async function setUp(options: TestBrowseOptions = {}) {
  const enrich = vi.fn<TmdbEnrichmentService['enrichItemFromTmdb']>(async ({ language }) => match(language));
  const screen = await createTestBrowse({
    route: 'movies/list',
    items: [...'abcd'].map((id, sort) => createAsset({ id, sort, type: 'movie', isProtected: id === 'd' })),
    tmdb: { enrichItemFromTmdb: enrich },
    ...options,
  });
  const asked = () => enrich.mock.calls.map(([{ title }]) => title).join('');
  return { ...screen, enrich, asked, assets: screen.browse.services.library.assets };
}

test('the focused title is looked up when the focus has rested, and a failure is not repeated', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { browse, enrich, asked } = await setUp();
  await wait(800);
  browse.flow.handleItemFocus('b', 1);
  await wait(800);
  expect(asked()).toBe('');
  await wait(200);
  expect(browse.items.find('b')?.tmdbOverview).toBe('Story in en');

  enrich.mockRejectedValue(new Error('offline'));
  for (const id of 'cbc') {
    browse.flow.handleItemFocus(id, 1);
    await wait(1000);
  }
  expect(asked()).toBe('bc');
});

test('titles in view are looked up two at a time; not a locked one, nor one that has left the view', async () => {
  const { browse, enrich, asked } = await setUp({ access: { isEnabled: () => true } });
  enrich.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 100, match('en'))));
  browse.intents.setVisible([...'abcd']);
  await wait(50);
  expect(asked()).toBe('ab');
  browse.intents.setVisible([...'abd']);
  await wait(2000);
  expect(asked()).toBe('ab');
});

test('a series under the resting pointer goes before those that wait', async () => {
  const items = [...'abcde'].map((id, sort) => createSeries({ id, sort }));
  const { browse, enrich, asked } = await setUp({ route: 'series/list', items });
  enrich.mockImplementation(() => new Promise((resolve) => setTimeout(resolve, 500, match('en'))));
  browse.intents.setVisible([...'abcde']);
  browse.intents.handleDesktopItemHoverChange('e');
  await wait(600);
  expect(asked()).toBe('abec');
});

test('answers are stored in a quiet moment, and undo no edit made meanwhile', async () => {
  const { browse, assets } = await setUp();
  browse.intents.setVisible([...'ab']);
  await wait(1000);
  expect((await assets.getById('a'))?.tmdbId).toBeNull();

  await browse.services.writes.patchItems('list', ['a'], (stored) => ({ ...stored, isProtected: true }));
  await browse.services.writes.removeItems('list', ['b']);
  await wait(5000);
  expect(await assets.getById('a')).toMatchObject({ tmdbId: 7, isProtected: true });
  expect(await assets.getById('b')).toBeNull();
});

test('a page keeps its answer when the list is read again before that is stored', async () => {
  const { browse } = await setUp({ route: 'movies/list/b' });
  await wait(500);
  expect(browse.items.find('b')?.tmdbId).toBe(7);
  browse.playlists.reload();
  await wait(500);
  expect(browse.items.find('b')?.tmdbId).toBe(7);
});

test('what waits is stored when the screen is left', async () => {
  const { browse, assets } = await setUp();
  browse.intents.setVisible(['a']);
  await wait(10);
  browse.tmdb.stop();
  await wait(10);
  expect((await assets.getById('a'))?.tmdbId).toBe(7);
});

test('another language is asked for anew, and the first comes back from the record', async () => {
  const { browse, setInput, asked } = await setUp();
  browse.intents.setVisible(['a']);
  for (const locale of ['en', 'de', 'en'] as const) {
    setInput({ locale });
    await wait(10);
    expect(browse.items.find('a')?.tmdbOverview).toBe(`Story in ${locale}`);
  }
  expect(asked()).toBe('aa');
});
