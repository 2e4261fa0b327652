import { type Provider, resolveTitleId } from '@qelvo/library';
import { afterAll, afterEach, beforeAll, describe, expect, it } from 'vitest';
import { type Fault, type Lab, startLab } from '../../../../lab/index.ts';
import { buildAssetId, buildProviderWidePlaylistId } from '../foundations/identifiers';
import { createLabProvider, createPlaylistProvider, startRun } from '../testing/materialization';
import { findTitle } from './titleRecords';

let lab: Lab;
let panel: Provider;
beforeAll(async () => {
  lab = await startLab({ items: 300 });
  panel = createLabProvider(lab);
});
afterEach(() => lab.faults.clear());
afterAll(() => lab.close());

const itemActions = ['get_live_streams', 'get_vod_streams', 'get_series'];
const seriesActions = ['get_series_categories', 'get_series'];
const setFault = (fault: Fault, actions: readonly string[]) => {
  for (const action of actions) lab.faults.set({ ...fault, action });
};

/** Imports a catalogue, then locks and moves a category and a channel as a person would. */
const importAndArrange = async (provider: Provider) => {
  const run = startRun();
  await run.service.syncProviderCatalog(provider);
  const { playlists, assets } = await run.database.exportSnapshot();
  const change = { isProtected: true, sort: 9999 };
  await run.database.playlists.upsertMany(playlists.slice(0, 1).map((each) => ({ ...each, ...change })));
  await run.database.assets.upsertMany(assets.slice(0, 1).map((each) => ({ ...each, ...change })));
  return { ...run, before: await run.database.exportSnapshot() };
};

describe.each<Fault>([
  { kind: 'says' },
  { kind: 'says', value: '[]' },
  { kind: 'says', value: 'null' },
  { kind: 'says', value: 'false' },
  { kind: 'account' },
])('a panel that answers %j', (fault) => {
  it('fails an update and a refresh, with catalogue, locks and order untouched', async () => {
    const { service, database, before } = await importAndArrange(panel);
    lab.faults.set(fault);
    await expect(service.syncProviderCatalog(panel)).rejects.toMatchObject({ code: 'bad_response' });
    await expect(service.refreshProviderCatalog(panel)).rejects.toMatchObject({ code: 'bad_response' });
    expect(await database.exportSnapshot()).toEqual(before);
  });

  it('changes as little when it does so only after its categories', async () => {
    const { service, database, before } = await importAndArrange(panel);
    setFault(fault, itemActions);
    await expect(service.syncProviderCatalog(panel)).rejects.toMatchObject({ code: 'bad_response' });
    expect(await database.exportSnapshot()).toEqual(before);
  });
});

it('keeps the catalogue of a playlist that has become empty, and does not remember the emptiness', async () => {
  const provider = createPlaylistProvider(lab.m3uUrl);
  const { service, database, before } = await importAndArrange(provider);
  lab.faults.set({ kind: 'empty', times: 1 });
  await expect(service.syncProviderCatalog(provider)).rejects.toMatchObject({ code: 'empty_playlist' });
  expect(await database.exportSnapshot()).toEqual(before);
  const [series] = before.series;
  expect(series && (await service.ensureSeriesEpisodes(provider, series)).length).toBeGreaterThan(0);
});

it('changes nothing when the panel lists no categories of films and then complains', async () => {
  const { service, database, before } = await importAndArrange(panel);
  lab.faults.set({ kind: 'empty', action: 'get_vod_categories' });
  lab.faults.set({ kind: 'says', action: 'get_vod_streams' });
  await expect(service.syncProviderCatalog(panel)).rejects.toMatchObject({ code: 'bad_response' });
  expect(await database.exportSnapshot()).toEqual(before);
});

it.each(itemActions)('keeps what is stored when %s gives nothing for any listed category', async (action) => {
  const { service, database, before } = await importAndArrange(panel);
  lab.faults.set({ kind: 'empty', action });
  await expect(service.syncProviderCatalog(panel)).rejects.toMatchObject({ code: 'bad_response' });
  expect(await database.exportSnapshot()).toEqual(before);

  // `refreshProviderCatalog` removes the stored items. After that, `syncProviderCatalog` accepts empty lists.
  await service.refreshProviderCatalog(panel);
  await service.syncProviderCatalog(panel);
});

it('refuses a new panel without any category', async () => {
  lab.faults.set({ kind: 'unlisted', value: 1000 });
  await expect(startRun().service.syncProviderCatalog(panel)).rejects.toMatchObject({
    code: 'empty_playlist',
  });
});

it('takes the account for no series only while there are none, and an empty list always', async () => {
  const { service, database } = startRun();
  const update = async (fault?: Fault) => {
    lab.faults.clear();
    if (fault) setFault(fault, seriesActions);
    await service.syncProviderCatalog(panel);
    return (await database.series.list()).length;
  };
  expect(await update({ kind: 'account' })).toBe(0);
  expect(await update({ kind: 'account' })).toBe(0);
  expect(await update()).toBe(lab.counts.serie);
  await expect(update({ kind: 'account' })).rejects.toMatchObject({ code: 'bad_response' });
  expect(await update({ kind: 'empty' })).toBe(0);
});

it.each<Fault>([{ kind: 'status', value: 404 }, { kind: 'status' }, { kind: 'page' }])(
  'imports a panel without series that answers %j, one request at a time',
  async (fault) => {
    lab.faults.set({ kind: 'empty', action: 'get_series_categories' });
    lab.faults.set({ ...fault, action: 'get_series' });
    lab.faults.set({ kind: 'one-by-one' });
    lab.faults.set({ kind: 'slow', value: 20 });
    const { service, database } = startRun();
    for (const _time of ['import', 'update']) {
      await service.syncProviderCatalog(panel);
      expect(await database.series.list()).toEqual([]);
      expect(await database.assets.listByType('movie')).toHaveLength(lab.counts.movie);
    }
  },
);

it('keeps a title in all its categories, whichever of them is opened', async () => {
  const { service, database } = startRun();
  await service.syncProviderCatalog(panel);
  const before = await database.exportSnapshot();
  const readLists = async () => {
    const { assets, series } = await database.exportSnapshot();
    return new Map([...assets, ...series].map(({ id, playlistId }) => [id, playlistId]));
  };

  lab.faults.set({ kind: 'shared' });
  await service.syncProviderCatalog(panel);
  const lists = await readLists();
  const earlier = [...before.assets, ...before.series];
  expect(lists.size).toBeGreaterThan(earlier.length);
  // The history and others still have the ids that the items had before.
  for (const { id, playlistId, xtreamId } of earlier) {
    expect(await findTitle(database, id, playlistId)).toMatchObject({ playlistId, xtreamId });
  }

  await service.refreshProviderCatalog(panel);
  for (const playlist of before.playlists.toReversed()) {
    await service.ensurePlaylistItems(panel, playlist);
    await service.waitForPlaylistItemsPersistence(panel, playlist);
  }
  expect(await readLists()).toEqual(lists);

  const film = before.assets.find(({ id }) => lists.has(`${id}:202`));
  const query = film?.name ?? '';
  const hits = await service.searchProviderCatalog(panel, { type: 'movie', query, limit: 9 });
  expect(hits.map(({ id }) => resolveTitleId(id))).toEqual([film?.id]);
});

it("keeps the items of unlisted categories under the provider's name for as long as there are any", async () => {
  const { service, database, browser } = startRun();
  const [hidden] = await browser.listPlaylists(panel, 'live');
  if (!hidden) throw new Error('The lab has no category.');
  const hiddenIds = (await browser.listAssetsByPlaylist(panel, hidden)).map(({ id }) => id);
  const id = buildProviderWidePlaylistId(panel.id, 'live');
  const expectLastPlaylist = async () => {
    const last = (await service.ensurePlaylists(panel, 'live')).at(-1);
    expect(last).toMatchObject({ id, name: panel.name, itemCount: hiddenIds.length });
    if (!last) return;
    await service.ensurePlaylistItems(panel, last);
    expect((await service.getPlaylistItemsBatch(last, 0, 1000)).map((item) => item.id)).toEqual(hiddenIds);
  };

  setFault({ kind: 'unlisted' }, ['get_live_categories']);
  setFault({ kind: 'unlisted', value: 1000 }, ['get_series_categories']);
  await service.syncProviderCatalog(panel);
  await expectLastPlaylist();
  expect(await database.series.countByPlaylist(buildProviderWidePlaylistId(panel.id, 'serie'))).toBe(
    lab.counts.serie,
  );

  lab.faults.set({ kind: 'says', action: 'get_live_streams', times: 1 });
  await service.syncProviderCatalog(panel);
  await expectLastPlaylist();

  await service.refreshProviderCatalog(panel);
  await expectLastPlaylist();

  lab.faults.clear();
  await service.syncProviderCatalog(panel);
  expect(await database.playlists.getById(id)).toBeNull();
  expect(await database.assets.countByPlaylist(hidden.id, 'live')).toBe(hiddenIds.length);
}, 30_000);

it('stores each entry of an untidy playlist in each of its groups, twice over with the same ids', async () => {
  const provider = createPlaylistProvider(lab.untidyM3uUrl);
  const { service, database } = startRun();
  const importAll = async () => {
    await service.syncProviderCatalog(provider);
    for (const series of await database.series.list()) await service.ensureSeriesEpisodes(provider, series);
    return database.exportSnapshot();
  };
  const stored = await importAll();
  const groups = stored.playlists.map(({ id, type, name, itemCount }) => [
    `${type} ${name} ${itemCount}`,
    stored.assets.filter(({ playlistId }) => playlistId === id).map((asset) => asset.name),
  ]);
  expect(Object.fromEntries(groups)).toEqual({
    'live News 5': ['Harbour One', 'Studio Ab1', 'Studio BA1', 'Studio C 1', 'Weather 24x7'],
    'live Islands 4': ['Harbour One', 'For another player', 'From the disk', 'From a share'],
    'live Coast Ab 1': ['Pier'],
    'live Coast BA 1': ['Pier'],
    'live Films 2': ['Corvo Cinema', 'Series Max'],
    'live Broken 4': ['Comma', 'Odd quote', 'Stray line', 'Old line ends'],
    'movie Films 1': ['Маяк 2'],
    'serie Drama 0': ['Low Tide S01E01', 'Ward Ab S01E01', 'Ward BA S01E01'],
    'serie New 0': ['Low Tide S01E01'],
  });
  expect(stored.series.map(({ name }) => name)).toEqual(['Low Tide', 'Low Tide', 'Ward Ab', 'Ward BA']);
  expect(stored.assets.filter(({ url }) => !url.startsWith(lab.baseUrl) || url.includes('|'))).toEqual([]);

  const [first] = await database.assets.listByPlaylist(stored.playlists[0]?.id ?? '');
  expect(first?.id).toBe(first && buildAssetId(provider.id, 'live', first.name, first.url));
  expect(await importAll()).toEqual(stored);
});
