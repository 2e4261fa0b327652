import { type Lab, startLab } from '@qelvo/lab';
import type { Provider } from '@qelvo/library';
import { afterAll, assert, beforeAll, expect, test, vi } from 'vitest';
import { createLabProvider, startRun } from '../testing/materialization';
import type { CatalogMaterializationService } from './service';

let lab: Lab;
beforeAll(async () => {
  lab = await startLab({ items: 200 });
});
afterAll(() => lab.close());

async function setUp() {
  const { service, database, browser } = startRun();
  const provider = createLabProvider(lab);
  await service.importProviderPlaylists(provider);
  const [listed] = await browser.listAssetsByProvider(provider, 'live');
  const playlist = await database.playlists.getById(listed?.playlistId ?? '');
  assert(listed && playlist);
  const query = listed.name.toUpperCase();
  const search = () => service.searchProviderCatalog(provider, { type: 'live', query, limit: 1 });
  const readStored = () => database.assets.getById(listed.id);
  return { service, database, browser, provider, listed, playlist, search, readStored };
}

test('a hit is stored, and does not pass for its whole category', async () => {
  const { service, provider, listed, playlist, search, readStored } = await setUp();
  expect(await search()).toEqual([listed]);
  expect(await readStored()).toEqual(listed);
  expect((await service.ensurePlaylistItems(provider, playlist)).length).toBeGreaterThan(1);
});

test('a stored record only gains its playlist', async () => {
  const { database, listed, search, readStored } = await setUp();
  const stored = { ...listed, isProtected: true, metadataBlob: '{}', sort: 99 };
  await database.assets.upsert({ ...stored, playlistId: null });
  await search();
  expect(await readStored()).toEqual(stored);
});

test('a lock outlasts a refresh and a search', async () => {
  const { service, database, provider, listed, search, readStored } = await setUp();
  await database.assets.upsert({ ...listed, isProtected: true });
  await service.refreshProviderCatalog(provider);
  await search();
  expect(await readStored()).toMatchObject({ isProtected: true });
});

test("a hit of a deleted playlist stands alone, with that playlist's lock", async () => {
  const { database, playlist, search } = await setUp();
  await database.playlists.upsert({ ...playlist, isProtected: true });
  await database.playlists.remove(playlist.id);
  expect(await search()).toMatchObject([{ playlistId: null, isProtected: true }]);
});

test.each<[string, (service: CatalogMaterializationService, provider: Provider) => Promise<unknown>]>([
  ['an update', (service, provider) => service.syncProviderCatalog(provider)],
  ['a refresh', (service, provider) => service.refreshProviderCatalog(provider)],
  ['a deletion', (service, provider) => service.clearProvider(provider.id)],
  ['a restore', (service) => service.dropPendingWrites()],
])('a list is kept once it has loaded, until %s', async (_, renew) => {
  const { service, browser, provider, search } = await setUp();
  const list = vi.spyOn(browser, 'listAssetsByProvider').mockRejectedValueOnce(new Error('No answer.'));
  await expect(search()).rejects.toThrow('No answer.');
  await search();
  await search();
  expect(list).toHaveBeenCalledTimes(2);

  await renew(service, provider);
  list.mockClear();
  await search();
  expect(list).toHaveBeenCalledOnce();
});

test('a list that arrives after its provider was deleted brings nothing back', async () => {
  const { service, browser, provider, listed, search, readStored } = await setUp();
  vi.spyOn(browser, 'listAssetsByProvider').mockImplementation(async () => {
    await service.clearProvider(provider.id);
    return [listed];
  });
  await search();
  expect(await readStored()).toBeNull();
});
