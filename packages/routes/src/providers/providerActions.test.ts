import 'fake-indexeddb/auto';
import {
  createCatalogMaterializationService,
  createFetchProviderAuthGateway,
  createM3uCachedCatalogBrowser,
  createXtreamRemoteCatalogBrowser,
} from '@qelvo/catalog';
import { createTranslator } from '@qelvo/i18n';
import { type Lab, startLab } from '@qelvo/lab';
import {
  cloneAssetIntoPlaylist,
  createJsonLibraryDatabase,
  createLibraryWrites,
  createMemoryStorageAdapter,
  type StorageAdapter,
} from '@qelvo/library';
import { createPlaylist } from '@qelvo/library/testing';
import type { DesktopM3uFilesClient } from '@qelvo/shell';
import { IDBFactory } from 'fake-indexeddb';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { authenticateProviderDraft } from './authentication';
import { createProviderDraft, type ProviderDraft } from './draft';
import { createProviderActions } from './providerActions';
import { createProvidersState } from './providersState';

let lab: Lab;
beforeEach(async () => {
  lab = await startLab({ items: 40 });
});
afterEach(() => lab.close());

const sourceId = '0b0e7d1c-52a8-4c8e-9d7c-3f1f6a1f2b3c';
const source = {
  sourceId,
  displayName: 'News.M3U8',
  providerUrl: `https://managed-m3u.qelvo.invalid/${sourceId}/News.M3U8`,
};

/**
 * Returns the actions of the Providers screen, with an empty library. The test server `lab` acts as the
 * provider.
 */
function openPage() {
  const adapter = { ...createMemoryStorageAdapter(), kind: 'object-database' } as StorageAdapter;
  const database = createJsonLibraryDatabase({ adapter, objectDatabaseFactory: new IDBFactory() });
  // In the app, `source.providerUrl` leads to a copy of the M3U file. Here, the test server answers
  // instead.
  const fetchImpl = (address: string, init?: RequestInit) =>
    fetch(address === source.providerUrl ? lab.m3uUrl : address, init);
  const catalog = createCatalogMaterializationService({
    adapter,
    database,
    xtreamBrowser: createXtreamRemoteCatalogBrowser({ fetchImpl }),
    m3uBrowser: createM3uCachedCatalogBrowser({ fetchImpl }),
  });
  const files = {
    chooseFile: vi.fn(async () => ({ ok: true, source }) as const),
    deleteSource: vi.fn(async () => true),
    reconcile: vi.fn(async () => true),
  } satisfies DesktopM3uFilesClient;
  const state = createProvidersState();
  const gateway = createFetchProviderAuthGateway({ fetchImpl });
  const visit = () =>
    createProviderActions({
      state,
      database,
      writes: createLibraryWrites({ library: database, getCatalog: () => catalog }),
      catalog,
      authenticate: (options) => authenticateProviderDraft({ gateway, ...options }),
      files,
      locale: 'en',
      t: createTranslator('en'),
    });
  return { adapter, database, catalog, files, state, visit, actions: visit() };
}

const account = (name: string): ProviderDraft => ({
  ...createProviderDraft('xtream'),
  name,
  username: lab.panel.username,
  password: lab.panel.password,
  xtreamUrl: lab.panel.url,
});

it('makes a new provider the active one only when all of its catalogue is there', async () => {
  const { actions, catalog, database, state } = openPage();
  const listActive = async () =>
    (await database.providers.list()).filter(({ isActive }) => isActive).map(({ name }) => name);
  expect(await actions.submitProviderDraft(account('Harbour'))).toBe(true);

  const { syncProviderCatalog } = catalog;
  let activeMeanwhile: string[] = [];
  let listedMeanwhile: string[] = [];
  vi.spyOn(catalog, 'syncProviderCatalog').mockImplementationOnce(async (...input) => {
    const playlists = await syncProviderCatalog(...input);
    activeMeanwhile = await listActive();
    listedMeanwhile = (state.get().providers ?? []).map(({ name }) => name);
    return playlists;
  });
  expect(await actions.submitProviderDraft(account('Northlight'))).toBe(true);
  expect(activeMeanwhile).toEqual(['Harbour']);
  expect(listedMeanwhile).toEqual(['Harbour', 'Northlight']);
  expect(await listActive()).toEqual(['Northlight']);

  const { activeProviderId, selectedProviderId } = state.get();
  expect(selectedProviderId).toBe(activeProviderId);
  const movies = await database.assets.listByType('movie');
  expect(movies.filter(({ providerId }) => providerId === activeProviderId)).toHaveLength(lab.counts.movie);
});

it('leaves nothing of a provider whose catalogue could not be had', async () => {
  const { actions, adapter, database, state } = openPage();
  await actions.submitProviderDraft(account('Harbour'));
  const before = await database.exportSnapshot();
  const keys = await adapter.listKeys();

  lab.faults.set({ kind: 'status', value: 500, action: 'get_vod_streams' });
  expect(await actions.submitProviderDraft(account('Northlight'))).toBe(false);
  expect(state.get().statusMessage).toBe('The provider server returned an unexpected response.');
  expect(await database.exportSnapshot()).toEqual(before);
  expect(await adapter.listKeys()).toEqual(keys);
});

it('refuses everything else until an import ends, on the next visit of the page too', async () => {
  const { actions, visit, database, state } = openPage();
  await actions.submitProviderDraft(account('Harbour'));
  const [harbour] = await database.providers.list();
  const adding = actions.submitProviderDraft(account('Northlight'));

  const next = visit();
  await next.loadInitialProviders();
  expect(await next.submitProviderDraft(account('Third'))).toBe(false);
  if (harbour) await next.handleDelete(harbour);
  expect(state.get().busyAction).toBe('submit');
  expect(await adding).toBe(true);
  expect(state.get()).toMatchObject({
    busyAction: null,
    providers: [{ name: 'Harbour' }, { name: 'Northlight' }],
  });
});

it('keeps the copy of a playlist file as long as a provider needs it', async () => {
  const { actions, visit, files, database } = openPage();
  const draft = await actions.chooseFile();
  if (!draft) throw new Error('No file was chosen.');
  expect(draft.name).toBe('News');
  await actions.submitProviderDraft(draft);

  actions.discardDraftFileSource(draft);
  await visit().loadInitialProviders();
  expect(files.reconcile).toHaveBeenLastCalledWith([sourceId]);
  expect(files.deleteSource).not.toHaveBeenCalled();

  const [provider] = await database.providers.list();
  if (provider) await actions.handleDelete(provider);
  await vi.waitFor(() => expect(files.deleteSource).toHaveBeenCalledWith(sourceId));
});

it('leaves the locks of a deleted provider to the favourites from it', async () => {
  const { actions, database } = openPage();
  await actions.submitProviderDraft(account('Harbour'));
  const [harbour] = await database.providers.list();
  const [category] = await database.playlists.listByProviderAndType(harbour?.id ?? '', ['live']);
  const [channel] = await database.assets.listByPlaylist(category?.id ?? '');
  if (!harbour || !category || !channel) throw new Error('The lab has no channels.');
  await database.playlists.upsertMany([
    { ...category, isProtected: true },
    createPlaylist({ id: 'mine', isFavorite: true, providerId: null }),
  ]);
  await database.assets.upsert(cloneAssetIntoPlaylist(channel, 'mine'));
  await actions.handleDelete(harbour);
  expect(await database.assets.listByPlaylist('mine')).toMatchObject([{ isProtected: true }]);
});

it('cleans up no files against a library that could not be opened', async () => {
  const { visit, files, database, actions } = openPage();
  vi.spyOn(database, 'getLayout').mockResolvedValue('fallback');
  await visit().loadInitialProviders();
  const draft = await actions.chooseFile();
  if (draft) actions.discardDraftFileSource(draft);
  await new Promise(setImmediate);
  expect([...files.reconcile.mock.calls, ...files.deleteSource.mock.calls]).toEqual([]);
});

it('says what is wrong with a playlist that holds nothing, and does not keep it', async () => {
  const { actions, database, state } = openPage();
  lab.faults.set({ kind: 'empty' });
  const draft = { ...createProviderDraft('url'), name: 'Isles', url: lab.m3uUrl };
  expect(await actions.submitProviderDraft(draft)).toBe(false);
  expect(state.get().statusMessage).toMatch(/does not contain any supported/);
  expect(await database.providers.count()).toBe(0);
});
