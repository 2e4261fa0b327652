import 'fake-indexeddb/auto';
import { type Lab, startLab } from '@qelvo/lab';
import { appLibraryDatabase, copyPlaylistSnapshotToFavorites } from '@qelvo/library';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { createLabProvider } from '../testing/materialization';
import { appCatalogMaterializationService, appXtreamGuideBrowser } from './app';

let lab: Lab;
beforeAll(async () => {
  vi.stubGlobal('location', new URL('https://app.example/'));
  lab = await startLab({ items: 200 });
});
afterAll(() => lab.close());

it('fills a category that was never opened before it is copied to the favourites', async () => {
  const provider = createLabProvider(lab);
  await appLibraryDatabase.providers.upsert(provider);
  const [category] = await appCatalogMaterializationService.ensurePlaylists(provider, 'live');
  if (!category) throw new Error('The lab has no channels.');

  const copy = await copyPlaylistSnapshotToFavorites(category);
  const channels = await appLibraryDatabase.assets.countByPlaylist(category.id, 'live');
  expect(channels).toBeGreaterThan(0);
  expect(await appLibraryDatabase.assets.countByPlaylist(copy?.id ?? '', 'live')).toBe(channels);
});

it('imports a playlist address through its own client', async () => {
  const account = createLabProvider(lab);
  const provider = { ...account, id: 'list', isXtream: false, xtreamUrl: '', url: lab.m3uUrl };
  const playlists = await appCatalogMaterializationService.syncProviderCatalog(provider);
  let items = 0;
  for (const playlist of playlists) {
    items += await appCatalogMaterializationService.getPlaylistItemsCount(playlist);
  }
  const { live, movie, serie } = lab.counts;
  expect(items).toBe(live + movie + serie);
});

it('takes the connection away from a guide that does not come, because others wait for it', async () => {
  vi.useFakeTimers();
  const ask = vi.spyOn(globalThis, 'fetch').mockReturnValue(new Promise(() => {}));
  const guide = appXtreamGuideBrowser.listCurrentAndNext({
    id: 'c',
    xmltvChannelId: 'http://panel.example/',
  });
  const failure = expect(guide).rejects.toThrow('timed out');
  await vi.advanceTimersByTimeAsync(7000);
  vi.useRealTimers();
  await failure;
  expect(ask.mock.calls[0]?.[1]?.signal?.aborted).toBe(true);
});
