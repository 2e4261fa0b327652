import { expect, it } from 'vitest';
import type { SavedReference } from './records';
import { createMemoryStorageAdapter } from './storage/memoryAdapter';
import { createUserStateStore, normalizeReference } from './userState';

const createReference = (id: string, fields: Partial<SavedReference> = {}): SavedReference => ({
  id,
  providerId: 'p1',
  routeType: 'movie',
  kind: 'asset',
  remoteId: 7,
  title: id,
  subtitle: null,
  imageUrl: null,
  playlistId: 'list',
  seriesId: null,
  playbackUrl: null,
  playbackPosition: null,
  playbackDuration: null,
  updatedAt: '2026-01-01T00:00:00.000Z',
  ...fields,
});

it('keeps one entry for each way to an item, newest first, through overlapping writes', async () => {
  const store = createUserStateStore({ adapter: createMemoryStorageAdapter(), historyLimit: 3 });
  await Promise.all([
    store.addHistory(createReference('a')),
    store.addHistory(createReference('b')),
    store.toggleFavorite(createReference('liked')),
    store.addHistory(createReference('a', { playlistId: 'favourites' })),
    store.addHistory(createReference('b', { playbackPosition: 12.7 })),
    store.addHistory(createReference('c')),
  ]);
  const history = await store.listHistory();
  expect(history.map(({ id, playlistId }) => `${id} ${playlistId}`)).toEqual([
    'c list',
    'b list',
    'a favourites',
  ]);
  expect(history[1]?.playbackPosition).toBe(12);
  expect(await store.listHistory(2.9)).toHaveLength(2);
  expect(await store.listHistory(0)).toHaveLength(3);

  await store.clearHistory();
  expect(await store.listHistory()).toEqual([]);
  expect(await store.isFavorite('liked')).toBe(true);
  expect(await store.toggleFavorite(createReference('liked'))).toBe(false);
  expect(await store.listFavorites()).toEqual([]);
});

it('keeps one entry for a title whose panel adds it to another list', async () => {
  const store = createUserStateStore({ adapter: createMemoryStorageAdapter() });
  const id = 'xtream:p1:movie:asset:7';
  await store.addHistory(createReference(id));
  await store.addHistory(createReference(`${id}:2`));
  expect(await store.listHistory()).toMatchObject([{ id: `${id}:2` }]);
});

it('stores exactly the fields of a reference, in their normal form', () => {
  const played = {
    ...createReference('a', { playbackPosition: -1, playbackDuration: 60.9, subtitle: '' }),
    remoteId: '7' as unknown as number,
    subtitleUrl: 'http://subtitles.example',
  };
  expect(normalizeReference(played)).toEqual(createReference('a', { remoteId: 0, playbackDuration: 60 }));
});

it('starts anew from text that it cannot read', async () => {
  const adapter = createMemoryStorageAdapter({
    'qelvo.user-state:history': '[null]',
    'qelvo.user-state:favorites': '{',
  });
  const store = createUserStateStore({ adapter });
  expect(await store.listHistory()).toEqual([]);
  await store.addHistory(createReference('a'));
  expect(await store.listHistory()).toHaveLength(1);
  expect(await adapter.getItem('qelvo.user-state:favorites')).toBe('[]');
});
