import { type Fault, type Lab, startLab } from '@qelvo/lab';
import type { LibraryDatabase } from '@qelvo/library';
import { afterAll, afterEach, beforeAll, describe, expect, it, vi } from 'vitest';
import { authenticateProvider } from '../auth/authenticateProvider';
import { createFetchProviderAuthGateway } from '../auth/gateway';
import { ProviderAuthError, XtreamBrowseError } from '../contracts';
import { createDisk, createLabProvider, createPlaylistProvider, startRun } from '../testing/materialization';

let lab: Lab;
beforeAll(async () => {
  lab = await startLab({ items: 600 });
});
afterEach(() => lab.faults.clear());
afterAll(() => lab.close());

const countStored = async ({ exportSnapshot }: LibraryDatabase) => {
  const { playlists, assets, series } = await exportSnapshot();
  return { playlists: playlists.length, assets: assets.length, series: series.length };
};

/** Adds a provider as a person does: log in, then import. */
const addProvider = async ({ service }: ReturnType<typeof startRun>) => {
  const provider = await authenticateProvider({
    provider: createLabProvider(lab),
    mode: 'xtream',
    gateway: createFetchProviderAuthGateway(),
  });
  const stages: string[] = [];
  const playlists = await service.syncProviderCatalog(provider, {
    onProgress: ({ stage }) => stages.push(stage),
  });
  return { provider, playlists, stages };
};

it('imports a whole catalogue in twelve stages, after which no category is fetched again', async () => {
  const run = startRun();
  const { provider, playlists, stages } = await addProvider(run);

  expect(stages).toEqual([
    'preparing',
    'fetching-live-categories',
    'fetching-movie-categories',
    'fetching-series-categories',
    'saving-library',
    'fetching-live-items',
    'saving-live-items',
    'fetching-movie-items',
    'saving-movie-items',
    'fetching-series-items',
    'saving-series-items',
    'complete',
  ]);
  const { live, movie, serie } = lab.counts;
  expect(await countStored(run.database)).toEqual({
    playlists: playlists.length,
    assets: live + movie,
    series: serie,
  });

  expect((await addProvider(run)).stages).toEqual(stages);

  lab.requests.length = 0;
  for (const playlist of playlists) await run.service.ensurePlaylistItems(provider, playlist);
  expect(lab.requests).toEqual([]);
});

/** Imports the catalogue of the test server `lab`, and calls `disturb` while the channels are written. */
const importDisturbed = async (disturb: (run: ReturnType<typeof startRun>) => Promise<unknown>) => {
  const run = startRun();
  let disturbance: Promise<unknown> | undefined;
  await run.service.syncProviderCatalog(createLabProvider(lab), {
    onProgress({ stage }) {
      if (stage === 'saving-live-items') disturbance = disturb(run);
    },
  });
  await disturbance;
  return run;
};

it('loses nothing of an import to a refresh in its midst', async () => {
  const { database } = await importDisturbed(({ service }) =>
    service.refreshProviderCatalog(createLabProvider(lab)),
  );
  const { live, movie, serie } = lab.counts;
  expect(await countStored(database)).toMatchObject({ assets: live + movie, series: serie });
});

it('writes nothing of an import into a library that has been replaced', async () => {
  const { database } = await importDisturbed(async ({ service, database }) => {
    await service.dropPendingWrites();
    await database.importSnapshot(null);
  });
  expect(await countStored(database)).toEqual({ playlists: 0, assets: 0, series: 0 });
});

it('writes no categories for a provider that was deleted while its refresh waited', async () => {
  const { service, database } = startRun();
  const provider = createLabProvider(lab);
  const refresh = service.refreshProviderCatalog(provider);
  await service.clearProvider(provider.id);
  await refresh;
  expect(await countStored(database)).toEqual({ playlists: 0, assets: 0, series: 0 });
});

describe.each<[string, Fault, object]>([
  ['an expired account', { kind: 'expired' }, { constructor: ProviderAuthError, code: 'expired' }],
  ['a refused login', { kind: 'refused' }, { constructor: ProviderAuthError, code: 'bad_response' }],
  [
    'a login refused after the first answer',
    { kind: 'refused', action: 'get_vod_categories' },
    { constructor: XtreamBrowseError, code: 'bad_response' },
  ],
  [
    'a silent server',
    { kind: 'silent', action: 'get_series_categories' },
    { constructor: XtreamBrowseError, code: 'network' },
  ],
  [
    'half an answer',
    { kind: 'cut', action: 'get_live_categories' },
    { constructor: XtreamBrowseError, code: 'unreadable_data' },
  ],
  [
    'half a list of films',
    { kind: 'cut', action: 'get_vod_streams' },
    { constructor: XtreamBrowseError, code: 'unreadable_data' },
  ],
])('%s', (_, fault, error) => {
  it('ends the import with its own error, and nothing is stored or lost', async () => {
    const run = startRun();
    const faulty = startRun(run.disk, {}, fault.kind === 'silent' ? 300 : undefined);
    const empty = await countStored(run.database);
    const switchOff = lab.faults.set(fault);
    await expect(addProvider(faulty)).rejects.toMatchObject(error);
    // The Providers page makes the same call when a new provider's first import fails.
    await run.service.clearProvider(createLabProvider(lab).id);
    expect(await countStored(run.database)).toEqual(empty);

    switchOff();
    await addProvider(run);
    const full = await countStored(run.database);
    lab.faults.set(fault);
    await expect(addProvider(faulty)).rejects.toMatchObject(error);
    expect(await countStored(run.database)).toEqual(full);
  });
});

it.each<[string, Fault]>([
  ['empty', { kind: 'empty', times: 1 }],
  ['cut in the middle', { kind: 'cut', times: 1 }],
])('asks category by category when the list of all channels is %s', async (_, fault) => {
  const run = startRun();
  await addProvider(run);
  lab.faults.set({ ...fault, action: 'get_live_streams' });
  await addProvider(run);
  expect((await countStored(run.database)).assets).toBe(lab.counts.live + lab.counts.movie);
});

it('removes what the provider no longer lists, and keeps locks through updates and removals', async () => {
  const run = startRun();
  const { provider, playlists } = await addProvider(run);
  const { database, service } = run;
  const [gone, locked] = playlists.filter(({ type }) => type === 'live');
  if (!gone || !locked) throw new Error('The lab has too few categories.');
  const [channel] = await database.assets.listByPlaylist(gone.id);
  if (!channel) throw new Error('The category is empty.');
  await database.playlists.upsert({ ...locked, isProtected: true });
  await database.assets.upsert({ ...channel, isProtected: true });

  const listWithoutGone: typeof run.browser.listPlaylists = async (...input) =>
    (await run.browser.listPlaylists(...input)).filter(({ id }) => id !== gone.id);
  const shrunk = startRun(run.disk, { listPlaylists: listWithoutGone });
  await shrunk.service.syncProviderCatalog(provider);
  expect(await database.assets.getById(channel.id)).toBeNull();

  await service.syncProviderCatalog(provider);
  expect((await database.assets.getById(channel.id))?.isProtected).toBe(true);

  await service.clearProvider(provider.id);
  expect(await countStored(database)).toEqual({ playlists: 0, assets: 0, series: 0 });
  const imported = await service.ensurePlaylists(provider, 'live');
  expect(imported.filter(({ isProtected }) => isProtected).map(({ id }) => id)).toEqual([locked.id]);
  const items = await service.ensurePlaylistItems(provider, gone);
  expect(items.filter(({ isProtected }) => isProtected).map(({ id }) => id)).toEqual([channel.id]);
});

it.each([
  ['a new category', 1, 0],
  ['a category that has taken over the items of another', 0, 1],
])('fetches %s after an update that was cut short', async (_, missingBefore, missingAfter) => {
  const disk = createDisk();
  const first = startRun(disk);
  const startWithout = (missing: number) =>
    startRun(disk, {
      listPlaylists: async (...input) => (await first.browser.listPlaylists(...input)).slice(missing),
    });
  const { provider } = await addProvider(startWithout(missingBefore));

  const failing = startWithout(missingAfter);
  vi.spyOn(failing.database.libraryStore, 'replaceAssetsForProviderAndType').mockRejectedValue(
    new Error('The disk is full.'),
  );
  await expect(failing.service.syncProviderCatalog(provider)).rejects.toThrow('full');
  const [category] = await first.service.ensurePlaylists(provider, 'live');
  if (!category) throw new Error('No category is stored.');
  expect((await first.service.ensurePlaylistItems(provider, category)).length).toBeGreaterThan(0);
});

it.each([
  ['a panel', () => createLabProvider(lab)],
  ['an M3U list', () => createPlaylistProvider(lab.m3uUrl)],
])('asks %s again that has once listed nothing, and tells when there are playlists', async (_, create) => {
  const { service, database } = startRun();
  const provider = create();
  const endFault = lab.faults.set({ kind: 'empty' });
  await service.ensureProviderPlaylistsImported(provider);
  endFault();
  const counts: Promise<number>[] = [];
  service.onPlaylistsStored(() => counts.push(database.playlists.countByProviderAndType(provider.id)));
  await service.ensureProviderPlaylistsImported(provider);
  expect(await counts.at(-1)).toBeGreaterThan(0);
});
