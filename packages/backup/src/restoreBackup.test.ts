import { desktopManagedM3uHostname } from '@qelvo/bridge/managedM3u';
import {
  buildPlaylistId,
  buildRemoteSeriesId,
  buildSeriesId,
  buildXtreamSeriesInfoUrl,
  catalogMaterializationPrefix,
  createCatalogMaterializationService,
  createM3uCachedCatalogBrowser,
  createXtreamRemoteCatalogBrowser,
  hasActiveBrowseListPersistence,
} from '@qelvo/catalog';
import { buildStableNumericId } from '@qelvo/common';
import { type Lab, startLab } from '@qelvo/lab';
import {
  cloneAssetIntoPlaylist,
  cloneSeriesIntoPlaylist,
  createJsonLibraryDatabase,
  createLibraryWrites,
  createMemoryStorageAdapter,
  defaultFavoritePlaylists,
  type Provider,
} from '@qelvo/library';
import { createAsset, createPlaylist, createProvider, createSeries } from '@qelvo/library/testing';
import { afterAll, beforeAll, beforeEach, expect, it, vi } from 'vitest';
import { createBackup } from './createBackup';
import { type DriveSyncStage, isBackupStage, type ReportStage, resolveDriveSyncProgress } from './progress';
import { restoreBackup } from './restoreBackup';

const uuid = (digit: number) => `${String(digit).repeat(8)}-aaaa-4aaa-8aaa-aaaaaaaaaaaa`;
const [live, , shows] = defaultFavoritePlaylists;
const localFile = createProvider({
  id: uuid(9),
  isXtream: false,
  isActive: true,
  url: `https://${desktopManagedM3uHostname}/${uuid(9)}/list.m3u`,
});

let lab: Lab;
let panel: Provider;
beforeAll(async () => {
  lab = await startLab({ items: 2000 });
  const { url, username, password } = lab.panel;
  panel = createProvider({ id: uuid(1), xtreamUrl: url, login: username, password, isActive: true });
});
afterAll(() => lab.close());
beforeEach(() => void vi.spyOn(console, 'info').mockReturnValue());

/** Returns the last two arguments of a backup or restore that is cancelled when it reports `stage`. */
function cancelAt(stage?: DriveSyncStage) {
  const controller = new AbortController();
  const report: ReportStage = (reported) => reported === stage && controller.abort();
  return [report, controller.signal] as const;
}

async function createComputer(...providers: Provider[]) {
  const adapter = createMemoryStorageAdapter();
  const library = createJsonLibraryDatabase({ adapter });
  const xtreamBrowser = createXtreamRemoteCatalogBrowser({ fetchImpl: (...input) => fetch(...input) });
  const m3uBrowser = createM3uCachedCatalogBrowser({ fetchImpl: () => fetch(lab.m3uUrl) });
  const catalog = createCatalogMaterializationService({
    adapter,
    database: library,
    xtreamBrowser,
    m3uBrowser,
  });
  const announce = vi.fn();
  const uploads: string[] = [];
  const writes = createLibraryWrites({ library, getCatalog: () => catalog });
  await writes.ensureDefaultFavoritePlaylists({ locale: 'en' });
  await library.providers.upsertMany(providers);
  return {
    library,
    catalog,
    writes,
    announce,
    uploads,
    async backUp(cancelledStage?: DriveSyncStage) {
      const uploadDriveBackup = async ({ backupJson }: { backupJson: string }) => {
        uploads.push(backupJson);
        return { id: '', name: '', createdTime: '', properties: {} };
      };
      const services = { library, appVersion: '1', drive: { uploadDriveBackup } };
      await createBackup(services, '', ...cancelAt(cancelledStage));
      return uploads.at(-1) ?? '';
    },
    restore(text: string, cancelledStage?: DriveSyncStage) {
      const drive = { downloadDriveBackup: async () => text };
      const browsers = [xtreamBrowser, m3uBrowser];
      const services = { library, catalog, drive, browsers, announce, writes };
      return restoreBackup(services, '', ...cancelAt(cancelledStage));
    },
  };
}

it("brings favourites back in their order and out of an update's reach, and the same again", async () => {
  const old = await createComputer(panel);
  const url = `${lab.baseUrl}/live/${panel.login}/${panel.password}/1001.ts`;
  await old.library.playlists.upsert(
    createPlaylist({ id: 'own', sort: 50, providerId: null, isFavorite: true }),
  );
  await old.library.assets.upsertMany([
    createAsset({ id: 'copied with its list', url, playlistId: live.id, providerId: null, sort: 500 }),
    createAsset({ id: 'added later', url, playlistId: live.id, providerId: null, sort: Date.now() }),
    createAsset({ id: 'episode', type: 'serie', playlistId: shows.id, providerId: null, seriesId: 'show' }),
  ]);
  const next = await createComputer();
  await next.restore(await old.backUp());
  const once = await next.library.exportSnapshot();
  await next.restore(await next.backUp());
  expect(await next.library.exportSnapshot()).toEqual(once);

  await next.catalog.clearProvider(panel.id);
  const { playlists, assets } = await next.library.exportSnapshot();
  expect(playlists).toMatchObject([
    { name: 'own' },
    ...defaultFavoritePlaylists.map(({ id, iconUrl }) => ({ id, iconUrl, isSystemIcon: true })),
  ]);
  expect(assets).toMatchObject([
    { name: 'copied with its list', playlistId: live.id },
    { name: 'added later' },
  ]);
});

it('finds the source of every series of an M3U playlist, among several such providers', async () => {
  const lists = [uuid(2), uuid(3)].map((id) => createProvider({ id, isXtream: false, url: lab.m3uUrl }));
  const sources = lists.flatMap(({ id: providerId }) =>
    ['Harbour', 'The long night', 'Glass', 'Nine lives at sea'].map((name) => {
      const id = buildSeriesId(providerId, buildPlaylistId(providerId, 'serie', 'Drama'), name);
      return createSeries({ id, name, providerId, description: 'Drama', xtreamId: buildStableNumericId(id) });
    }),
  );
  const { library, backUp, restore } = await createComputer(panel, ...lists);
  await library.series.upsertMany(sources.map((series) => cloneSeriesIntoPlaylist(series, shows.id)));
  await restore(await backUp());
  await restore(await backUp());
  const restored = await library.series.listByPlaylist(shows.id);
  expect(restored.map(({ sourceSeriesId }) => sourceSeriesId).sort()).toEqual(
    sources.map(({ id }) => id).sort(),
  );
});

it('keeps the providers of local files, active only when they are alone', async () => {
  const { library, restore, backUp } = await createComputer(localFile);
  await restore(await backUp());
  expect(await library.providers.list()).toEqual([localFile]);
  await restore(await (await createComputer(panel)).backUp());
  expect(await library.providers.list()).toMatchObject([
    { isActive: true },
    { id: localFile.id, isActive: false },
  ]);
});

it('lifts no lock of a default list or of a provider, and ends the background writes', async () => {
  const { library, catalog, restore, backUp } = await createComputer(panel);
  const backup = await backUp();
  const [category = createPlaylist({ id: 'none' })] = await catalog.importProviderPlaylists(panel);
  const favorites = await library.playlists.listFavorites('live');
  await library.playlists.upsertMany(
    [category, ...favorites].map((list) => ({ ...list, isProtected: true })),
  );
  expect((await catalog.ensurePlaylistItems(panel, category)).length).toBeGreaterThan(18);

  await restore(backup);
  const { playlists, assets } = await library.exportSnapshot();
  expect(playlists.flatMap(({ id, isProtected }) => (isProtected ? id : [])).sort()).toEqual([
    live.id,
    category.id,
  ]);
  expect([assets, hasActiveBrowseListPersistence()]).toEqual([[], false]);
});

it('lets providers that are here too keep their ids, and so their locks', async () => {
  const listed = (id: string) => createProvider({ id, isXtream: false, url: lab.m3uUrl });
  const old = await createComputer(panel, listed(uuid(2)));
  const m3uSeriesOf = (providerId: string) =>
    buildSeriesId(providerId, buildPlaylistId(providerId, 'serie', 'Drama'), 'Harbour');
  const id = m3uSeriesOf(uuid(2));
  const series = [
    createSeries({ id, name: 'Harbour', description: 'Drama', xtreamId: buildStableNumericId(id) }),
    createSeries({
      id: buildRemoteSeriesId(panel.id, 42),
      xtreamId: 42,
      description: buildXtreamSeriesInfoUrl(panel, 42),
    }),
  ];
  await old.library.series.upsertMany(series.map((one) => cloneSeriesIntoPlaylist(one, shows.id)));

  const present = { ...panel, id: uuid(4), xtreamUrl: `${panel.xtreamUrl.toUpperCase()}/` };
  const { library, catalog, restore, backUp } = await createComputer(present, listed(uuid(5)));
  const [category = createPlaylist({ id: 'none' })] = await catalog.importProviderPlaylists(present);
  await library.playlists.upsert({ ...category, isProtected: true });
  await restore(await old.backUp());
  await restore(await backUp());
  expect((await library.providers.list()).map(({ id }) => id)).toEqual([present.id, uuid(5)]);
  expect((await library.playlists.getById(category.id))?.isProtected).toBe(true);
  const copies = await library.series.listByPlaylist(shows.id);
  expect(copies.map(({ sourceSeriesId }) => sourceSeriesId).sort()).toEqual([
    m3uSeriesOf(uuid(5)),
    buildRemoteSeriesId(present.id, 42),
  ]);
});

it("doesn't wait for a playlist that is being copied from a slow provider, and gets no copy of it", async () => {
  const { library, catalog, writes, restore, backUp } = await createComputer(panel);
  const backup = await backUp();
  const [category] = await catalog.importProviderPlaylists(panel);
  const { fetch } = globalThis;
  let answer = () => {};
  const request = vi.spyOn(globalThis, 'fetch').mockImplementationOnce(async (...input) => {
    await new Promise<void>((resolve) => {
      answer = resolve;
    });
    return fetch(...input);
  });
  const copy = writes.copyPlaylist(category?.id ?? '');
  await vi.waitFor(() => expect(request).toHaveBeenCalled());

  await restore(backup);
  const restored = await library.exportSnapshot();
  answer();
  await copy;
  expect(await library.exportSnapshot()).toEqual(restored);
});

it('brings a copy back locked when its source was', async () => {
  const old = await createComputer(panel);
  await old.library.playlists.upsert(createPlaylist({ id: 'late', isProtected: true }));
  const copyOf = (playlistId: string) =>
    cloneAssetIntoPlaylist(createAsset({ id: `of ${playlistId}`, name: playlistId, playlistId }), live.id);
  await old.library.assets.upsertMany(['late', 'free'].map(copyOf));
  const next = await createComputer();
  await next.restore(await old.backUp());
  const copies = await next.library.assets.listByPlaylist(live.id);
  expect(Object.fromEntries(copies.map(({ name, isProtected }) => [name, isProtected]))).toEqual({
    late: true,
    free: false,
  });
});

it('leaves no marker of the old library at the moment when the new one is written', async () => {
  const { library, catalog, restore, backUp } = await createComputer(panel);
  await catalog.syncProviderCatalog(panel);
  vi.spyOn(library, 'importSnapshot').mockRejectedValue(new Error('Ended here.'));
  await expect(restore(await backUp())).rejects.toThrow('Ended here.');
  expect(await library.adapter.listKeys(catalogMaterializationPrefix)).toEqual([]);
});

it.each([
  'backup-collecting',
  'backup-encoding',
  'backup-uploading',
  'restore-downloading',
  'restore-decoding',
  'restore-writing',
  'restore-catalog',
] as const)('can be cancelled at the stage "%s" only if the dialog offers it', async (stage) => {
  const backup = await (await createComputer(panel)).backUp();
  const { library, restore, backUp, uploads } = await createComputer(createProvider({ id: 'before' }));
  const run = isBackupStage(stage) ? backUp(stage) : restore(backup, stage);
  const { isCancellable } = resolveDriveSyncProgress(stage);
  expect(
    await run.then(
      () => 'complete',
      ({ name }) => name,
    ),
  ).toBe(isCancellable ? 'AbortError' : 'complete');
  const isReplaced = (await library.providers.getById(panel.id)) !== null;
  expect(isReplaced || uploads.length > 0).toBe(!isCancellable);
});

it('changes nothing for a damaged backup, and goes on without a provider that is down', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const backup = await (await createComputer(panel)).backUp();
  const { library, restore, announce } = await createComputer(createProvider({ id: 'before' }));
  const before = await library.exportSnapshot();
  await expect(restore(backup.replace('"favoriteSeries":[]', '"favoriteSeries":[null]'))).rejects.toThrow();
  expect(await library.exportSnapshot()).toEqual(before);
  expect(announce).not.toHaveBeenCalled();

  await restore(backup.replace(lab.baseUrl, `${lab.baseUrl}/down`));
  expect(await library.providers.list()).toMatchObject([{ id: panel.id }]);
  expect(announce).toHaveBeenCalledOnce();
});
