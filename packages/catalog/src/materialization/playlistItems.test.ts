import { startLab } from '@qelvo/lab';
import { type Asset, createLock, type Playlist, type Provider } from '@qelvo/library';
import { afterEach, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { XtreamBrowseError } from '../contracts';
import { createDisk, createLabProvider, passTime, startRun } from '../testing/materialization';
import { createXtreamRemoteCatalogBrowser } from '../xtream/browser';
import { hasActiveBrowseListPersistence } from './persistenceTracker';

let provider: Provider;
let category: Playlist;
let films: readonly Asset[];

beforeAll(async () => {
  const lab = await startLab({ items: 600 });
  provider = createLabProvider(lab);
  const browser = createXtreamRemoteCatalogBrowser();
  const [first] = await browser.listPlaylists(provider, 'movie');
  if (!first) throw new Error('The lab has no films.');
  category = first;
  films = (await browser.listAssetsByProvider(provider, 'movie'))
    .slice(0, 118)
    .map((film, sort) => ({ ...film, sort, playlistId: first.id }));
  await lab.close();
});

beforeEach(() => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
});
afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Starts the app with a provider that has one category of 118 films. */
const openRun = async (disk = createDisk()) => {
  const listAssetsByPlaylist = vi.fn(async () => [...films]);
  const run = startRun(disk, { listAssetsByPlaylist });
  await run.database.playlists.upsert(category);
  const count = () => run.database.assets.countByPlaylist(category.id, 'movie');
  /** Waits for the first items to be written, but not so long that the deferred writes begin. */
  const waitForFirstPage = async () => {
    for (let turn = 0; turn < 1000 && (await count()) === 0; turn++) vi.advanceTimersByTime(1);
  };
  const open = () => run.service.ensurePlaylistItems(provider, category);
  const finish = () => passTime(run.service.waitForPlaylistItemsPersistence(provider, category));
  return { ...run, listAssetsByPlaylist, count, waitForFirstPage, open, finish };
};

it('shows a new category from memory while it is written in the background', async () => {
  const run = await openRun();
  const { service, database } = run;
  const [first] = await Promise.all([run.open(), run.open()]);
  expect(first).toHaveLength(118);
  expect(run.listAssetsByPlaylist).toHaveBeenCalledOnce();
  expect(hasActiveBrowseListPersistence()).toBe(true);

  const options = { sortOption: 'name-desc', query: ' E ' } as const;
  const readPage = async () => {
    const page = await service.getPlaylistItemsBatch(category, 5, 10, options);
    return {
      names: page.map(({ name }) => name),
      count: await service.getPlaylistItemsCount(category, options),
    };
  };
  const pending = await readPage();
  expect(pending.names).toHaveLength(10);

  await run.finish();
  expect(hasActiveBrowseListPersistence()).toBe(false);
  expect(await run.count()).toBe(118);
  expect(await readPage()).toEqual(pending);
  expect(await database.assets.listByPlaylist(category.id)).toEqual(films);
  expect(await run.open()).toEqual([]);
  expect(run.listAssetsByPlaylist).toHaveBeenCalledOnce();
});

it.each([undefined, 'name-asc', 'name-desc'] as const)(
  'pages on in the same order once a category is stored, sorted by %s',
  async (sortOption) => {
    const run = await openRun();
    const names = ['Zebra', 'Éclair', 'apple', 'Ångström', 'Banana'];
    run.listAssetsByPlaylist.mockResolvedValueOnce(
      films.slice(0, 30).map((film, index) => ({ ...film, name: names[index % 5] ?? '', sort: 0 })),
    );
    await run.open();
    const readIds = async (offset: number, limit: number) =>
      (await run.service.getPlaylistItemsBatch(category, offset, limit, { sortOption })).map(({ id }) => id);
    const first = await readIds(0, 18);
    await run.finish();
    expect(new Set([...first, ...(await readIds(18, 18))]).size).toBe(30);
  },
);

it('completes a category whose write was cut off after its first page', async () => {
  const killed = await openRun();
  await killed.open();
  await killed.waitForFirstPage();
  expect(await killed.count()).toBe(18);
  vi.clearAllTimers();

  const offline = await openRun(killed.disk);
  offline.listAssetsByPlaylist.mockRejectedValue(new XtreamBrowseError('network', 'No way there.'));
  expect(await offline.open()).toEqual([]);
  expect(await offline.service.getPlaylistItemsCount(category)).toBe(18);

  const restarted = await openRun(killed.disk);
  await restarted.open();
  expect(await restarted.service.getPlaylistItemsCount(category)).toBe(118);
  await restarted.finish();
  expect(await restarted.count()).toBe(118);
});

it('shows a lock that was set in another category while this one is written', async () => {
  const { service, database, open } = await openRun();
  await open();
  const [film] = films;
  await database.changeLocks(() => [createLock({ id: `${film?.id}:2` })]);
  const shown = await service.getPlaylistItemsBatch(category, 0, 10);
  expect(shown.filter(({ isProtected }) => isProtected)).toMatchObject([{ name: film?.name }]);
});

it('asks again for a category that came empty', async () => {
  const run = await openRun();
  run.listAssetsByPlaylist.mockResolvedValueOnce([]);
  expect(await run.open()).toEqual([]);
  await run.finish();
  expect(await run.open()).toHaveLength(118);
});

it('writes the rest in idle time, or at once for somebody who waits', async () => {
  const idle = await openRun();
  await idle.open();
  await passTime(vi.waitFor(() => expect(hasActiveBrowseListPersistence()).toBe(false), { timeout: 20_000 }));
  expect(await idle.count()).toBe(118);

  const awaited = await openRun();
  await awaited.open();
  await awaited.waitForFirstPage();
  // The faked timers stand still here, so a write that waited for idle time would never end.
  await awaited.service.waitForPlaylistItemsPersistence(provider, category);
  expect(await awaited.count()).toBe(118);
});

it('makes neither an update nor a clearing wait for idle time', async () => {
  const updated = await openRun();
  await updated.open();
  await updated.waitForFirstPage();
  vi.spyOn(updated.browser, 'listPlaylists').mockRejectedValue(new Error('down'));
  // From here on the faked timers stand still, so a call that waited for idle time would never end.
  await expect(updated.service.syncProviderCatalog(provider)).rejects.toThrow('down');
  expect(await updated.count()).toBe(118);

  const cleared = await openRun();
  await cleared.open();
  await cleared.waitForFirstPage();
  await cleared.service.clearProvider(provider.id);
  expect(await cleared.count()).toBe(0);
});

it('writes on in a hidden window, which draws no frames', async () => {
  vi.stubGlobal('requestAnimationFrame', () => 0);
  const run = await openRun();
  await run.open();
  await run.finish();
  expect(await run.count()).toBe(118);
});

it('keeps a lock that is set while the category is still being written', async () => {
  const run = await openRun();
  await run.open();
  await run.waitForFirstPage();
  const late = films[100];
  if (!late) throw new Error('Too few films.');
  await run.database.assets.upsert({ ...late, isProtected: true });
  await run.finish();
  expect((await run.database.assets.getById(late.id))?.isProtected).toBe(true);
});

it('leaves nothing behind, and no mark of completeness, when the provider is cleared meanwhile', async () => {
  const run = await openRun();
  let answer = (_: Asset[]) => {};
  run.listAssetsByPlaylist.mockImplementationOnce(
    () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
  );
  const request = run.open();
  await vi.waitFor(() => expect(run.listAssetsByPlaylist).toHaveBeenCalled());
  await passTime(run.service.clearProvider(provider.id));
  answer([...films]);
  await request;
  await run.finish();
  expect(await run.count()).toBe(0);
  expect(await run.disk.adapter.listKeys('qelvo.catalog-materialization')).toEqual([]);

  expect(await run.open()).toHaveLength(118);
});

it("never asks a provider for the person's own playlists", async () => {
  const run = await openRun();
  const own = { ...category, id: 'playlist:user:1:mine', providerId: null };
  await run.database.playlists.upsert(own);
  // The `providerId` that is passed here is ignored, because the stored playlist has none.
  expect(await run.service.ensurePlaylistItems(provider, { ...own, providerId: provider.id })).toEqual([]);
  expect(run.listAssetsByPlaylist).not.toHaveBeenCalled();
});
