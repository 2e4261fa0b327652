import { startLab } from '@qelvo/lab';
import { createLibraryWrites, createLock, createLockTest } from '@qelvo/library';
import { createAsset } from '@qelvo/library/testing';
import { afterEach, describe, expect, it, onTestFinished, vi } from 'vitest';
import { createDisk, createLabProvider, createPlaylistProvider, startRun } from '../testing/materialization';
import { createLockKeeper } from './locks';

afterEach(() => void vi.unstubAllGlobals());

const provider = createPlaylistProvider('http://lists.example/all.m3u');
const buildEntry = (group: string, title: string, stream: number) =>
  `#EXTINF:-1 group-title="${group}",${title}\nhttp://tv.example/live/${stream}.ts\n`;
const original =
  buildEntry('Late', 'Night', 1) + buildEntry('Early', 'Morning', 2) + buildEntry('Early', 'Noon', 3);

type Run = ReturnType<typeof startRun>;

const serve = (entries: string) => vi.stubGlobal('fetch', async () => new Response(`#EXTM3U\n${entries}`));
const lock = <Item>(record: Item) => ({ ...record, isProtected: true });
const unlock = <Item>(record: Item) => ({ ...record, isProtected: false });

/** Locks the channel "Noon" and the group "Late", changes the M3U text and restarts the app. */
async function lockAndChange(change: (text: string) => string, prepare?: (run: Run) => Promise<void>) {
  const disk = createDisk();
  serve(original);
  const first = startRun(disk);
  const { playlists, assets } = first.database;
  await first.service.syncProviderCatalog(provider);
  await assets.upsertMany((await assets.search('Noon')).map(lock));
  await playlists.upsertMany((await playlists.search('Late')).map(lock));
  await prepare?.(first);
  serve(change(original) + buildEntry('Added', 'Evening', 4));
  return startRun(disk);
}

/** Returns the names of the stored items that open without the PIN. */
async function listFree({ database }: Run) {
  const isLocked = createLockTest(await database.listLocks());
  const { assets } = await database.exportSnapshot();
  const free = assets.filter(({ id, playlistId }) => !isLocked(id) && !isLocked(playlistId));
  return [...new Set(free.map(({ name }) => name))].sort();
}

async function openAll({ service }: Run) {
  for (const playlist of await service.ensurePlaylists(provider, 'live')) {
    await service.ensurePlaylistItems(provider, playlist);
    await service.waitForPlaylistItemsPersistence(provider, playlist);
  }
}

async function refreshAndOpenAll(run: Run) {
  await run.service.refreshProviderCatalog(provider);
  await openAll(run);
}

const readdress = (text: string) => text.replaceAll('.ts', '.ts?token=2');
const renameGroups = (text: string) => text.replaceAll('group-title="', '$&UK | ');
const renameAndReaddress = (text: string) => renameGroups(readdress(text));

describe.each<[string, (run: Run) => Promise<unknown>]>([
  ['an update', ({ service }) => service.syncProviderCatalog(provider)],
  ['a refresh', refreshAndOpenAll],
  [
    'a search',
    ({ service }) => service.searchProviderCatalog(provider, { type: 'live', query: 'n', limit: 9 }),
  ],
])('%s lifts no lock', (_, renew) => {
  it.each<[string, (text: string) => string]>([
    ['the addresses have changed', readdress],
    ['the titles have changed', (text) => text.replace(/Noon|Night/g, '$& HD')],
    ['the groups have other names', renameGroups],
    ['groups and addresses have both changed', renameAndReaddress],
    ['an earlier group has the same entry', (text) => buildEntry('Top', 'Noon', 3) + text],
  ])('when %s', async (_, change) => {
    const run = await lockAndChange(change);
    await renew(run);
    expect(await listFree(run)).toEqual(['Evening', 'Morning']);
  });
});

const inCategory = (category: number, idEnding = '') =>
  createAsset({
    id: `xtream:p:movie:asset:7${idEnding}`,
    playlistId: `xtream:p:movie:playlist:${category}`,
    type: 'movie',
  });

it.each([
  ['for one list', [createLock(inCategory(1))]],
  ['without a list', [createLock({ id: inCategory(1).id })]],
  ['for a list that the film has left', [createLock(inCategory(3, ':3'))]],
  [
    'twice',
    [
      createLock(inCategory(1, ':1'), [inCategory(1).id]),
      createLock(inCategory(3), [inCategory(3, ':3').id]),
    ],
  ],
])('a film that was locked %s is locked in all, until it is unlocked in one', async (_, noted) => {
  const { database } = startRun();
  await database.changeLocks(() => noted);
  const inBoth = [inCategory(1, ':1'), inCategory(2, ':2')];
  const store = async () => {
    await database.assets.upsertMany(await createLockKeeper(database)(inBoth));
    const stored = await Promise.all(inBoth.map(({ id }) => database.assets.getById(id)));
    return stored.map((item) => item?.isProtected);
  };
  expect(await store()).toEqual([true, true]);
  const writes = createLibraryWrites({ library: database, getCatalog: () => undefined });
  await writes.lockItems('', [inCategory(2, ':2').id], false);
  expect(await store()).toEqual([false, false]);
  expect(await database.listLocks()).toEqual([]);
});

it('locks every new group when nothing tells what the lost one held', async () => {
  const run = await lockAndChange(
    (text) => text.replace('Late', 'Later'),
    ({ service }) => service.refreshProviderCatalog(provider),
  );
  await refreshAndOpenAll(run);
  expect(await listFree(run)).toEqual(['Morning']);
});

it('hands a lock on when a category is opened, with a newer list than that of the last refresh', async () => {
  const run = await lockAndChange(readdress, ({ service }) => service.refreshProviderCatalog(provider));
  await openAll(run);
  expect(await listFree(run)).toEqual(['Morning']);
});

it('finds what an earlier version has locked, of which only the id was noted', async () => {
  const run = await lockAndChange(renameAndReaddress, ({ database }) =>
    database.changeLocks((locks) => locks.map(({ id }) => createLock({ id }))),
  );
  await run.service.syncProviderCatalog(provider);
  expect(await listFree(run)).toEqual(['Evening', 'Morning']);
});

it('keeps the lock of one of two namesakes through two changes, when the other was unlocked', async () => {
  serve(original + buildEntry('Early', 'Noon', 4));
  const { service, database } = startRun();
  await service.syncProviderCatalog(provider);
  const [noon = createAsset({ id: '' }), namesake = noon] = await database.assets.search('Noon');
  await database.assets.upsertMany([noon, namesake].map(lock));
  await database.assets.upsert(unlock(namesake));
  for (const token of [2, 3]) {
    serve((original + buildEntry('Early', 'Noon', 4)).replaceAll('.ts', `.ts?token=${token}`));
    await service.syncProviderCatalog(provider);
  }
  const locked = (await database.assets.search('Noon')).filter(({ isProtected }) => isProtected);
  expect(locked.map(({ url }) => url)).toContain(`${noon.url}?token=3`);
});

it('leaves unlocked what the person unlocks after the change', async () => {
  const run = await lockAndChange(renameAndReaddress);
  await run.service.syncProviderCatalog(provider);
  const { playlists, assets } = await run.database.exportSnapshot();
  await run.database.playlists.upsertMany(playlists.map(unlock));
  await run.database.assets.upsertMany(assets.map(unlock));
  await refreshAndOpenAll(run);
  expect(await listFree(run)).toEqual(['Evening', 'Morning', 'Night', 'Noon']);
});

it('keeps the films of a locked category locked when a panel lists them without categories', async () => {
  const lab = await startLab({ items: 200 });
  onTestFinished(() => lab.close());
  const panel = createLabProvider(lab);
  const { service, database } = startRun();
  await service.syncProviderCatalog(panel);
  await database.playlists.upsertMany((await service.ensurePlaylists(panel, 'movie')).slice(0, 1).map(lock));

  lab.faults.set({ kind: 'empty', action: 'get_vod_categories' });
  await service.syncProviderCatalog(panel);
  expect(await service.ensurePlaylists(panel, 'movie')).toMatchObject([{ isProtected: true }]);
});
