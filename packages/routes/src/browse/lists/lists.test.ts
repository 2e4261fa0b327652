// @vitest-environment happy-dom
import { XtreamBrowseError } from '@qelvo/catalog';
import { defaultFavoritePlaylists } from '@qelvo/library';
import { createAsset, createPlaylist, createProvider, createSeries } from '@qelvo/library/testing';
import { sendAppEvent } from '@qelvo/shell';
import { afterEach, describe, expect, onTestFinished, test, vi } from 'vitest';
import { selectIsBlockingCatalogLoad, selectLoadState, selectView } from '../selectors';
import { createTestBrowse } from '../testing/createTestBrowse';
import { createAssets, createLateAnswer, recordToasts } from '../testing/kit';

const createPlaylists = (count: number) =>
  Array.from({ length: count }, (_, index) => createPlaylist({ id: `l${index + 1}`, sort: index + 1 }));
const idsOf = (records: readonly { readonly id: string }[]) => records.map(({ id }) => id);
const offline = () => Promise.reject(new XtreamBrowseError('network', 'offline'));
const reload = () => sendAppEvent('qelvo:reload-playlists', { source: 'providers' });

afterEach(() => localStorage.clear());

describe('the playlists', () => {
  test('all pages come, each playlist once, also with the route naming one far down', async () => {
    const playlists = createPlaylists(60);
    const { browse } = await createTestBrowse({ route: 'live/l55', playlists });
    expect(idsOf(browse.playlists.state.get().playlists)).toEqual(idsOf(playlists));
    expect(browse.place.state.get().openedPlaylistId).toBe('l55');
  });

  test('opening and closing one reads them no more; a search does, unless one is open', async () => {
    const { browse, goto, setInput, settle } = await createTestBrowse({ playlists: createPlaylists(12) });
    const { playlists } = browse.playlists.state.get();
    expect(browse.place.state.get().selectedPlaylistId).toBe('l1');
    for (const route of ['live/l2', 'live/l2/a1', 'live']) {
      goto(route);
      await settle();
      expect(browse.playlists.state.get().playlists).toBe(playlists);
    }
    setInput({ playlistSearchQuery: ' L1 ' });
    await settle();
    expect(idsOf(browse.playlists.state.get().playlists)).toEqual(['l1', 'l10', 'l11', 'l12']);
    goto('live/l1');
    await settle();
    expect(browse.playlists.state.get().playlists).toHaveLength(12);
  });

  test('a search that hides the selected one selects its first hit, also when the search is over', async () => {
    const { browse, setInput, settle } = await createTestBrowse({ playlists: createPlaylists(60) });
    browse.flow.applyPlaylistFocus('l50');
    const selected: (string | null)[] = [];
    for (const playlistSearchQuery of ['no hit', 'l5', 'l3', 'l30', '']) {
      setInput({ playlistSearchQuery });
      await settle();
      selected.push(browse.place.state.get().selectedPlaylistId);
    }
    expect(selected).toEqual(['l50', 'l50', 'l3', 'l30', 'l30']);
  });

  test('a playlist that is moved while later pages load stays where it was put', async () => {
    const { browse, setInput, settle } = await createTestBrowse({ playlists: createPlaylists(60) });
    const laterPages = createLateAnswer<void>();
    const { playlists } = browse.services.library;
    const list = playlists.listByProviderAndType;
    vi.spyOn(playlists, 'listByProviderAndType').mockImplementation(async (id, types, page) => {
      if (page?.offset) await laterPages.ask();
      return list(id, types, page);
    });
    for (const playlistSearchQuery of ['l60', '']) {
      setInput({ playlistSearchQuery });
      await settle();
    }
    browse.edit.playlists.pick('l1');
    browse.edit.playlists.drop('l3');
    await settle();
    laterPages.give();
    await settle();
    const shown = idsOf(browse.playlists.state.get().playlists);
    expect([shown.length, ...shown.slice(0, 4)]).toEqual([60, 'l2', 'l3', 'l1', 'l4']);
  });

  test("the route's playlist brings its provider; without it the active one is back", async () => {
    const { browse, goto, settle } = await createTestBrowse({
      route: 'live/theirs',
      providers: [createProvider({ id: 'p1', isActive: true }), createProvider({ id: 'p2' })],
      playlists: [createPlaylist({ id: 'ours' }), createPlaylist({ id: 'theirs', providerId: 'p2' })],
    });
    expect(browse.playlists.state.get()).toMatchObject({
      provider: { id: 'p2' },
      playlists: [{ id: 'theirs' }],
    });
    goto('live');
    await settle();
    expect(browse.playlists.state.get()).toMatchObject({
      provider: { id: 'p1' },
      playlists: [{ id: 'ours' }],
    });
  });

  test('a default favourite playlist opens before it exists, among the favourites of its type', async () => {
    const id = defaultFavoritePlaylists.find(({ type }) => type === 'movie')?.id;
    const { browse } = await createTestBrowse({ route: `movies/${id}` });
    expect(browse.playlists.state.get().playlists).toMatchObject([{ id, providerId: null }]);
    expect(selectView(browse)).toBe('catalog');
  });

  test('the hub needs no provider, counts each playlist by its type, and leaves opening to the shell', async () => {
    const { browse, shell } = await createTestBrowse({
      route: 'favorites',
      providers: [],
      playlists: [createPlaylist({ id: 'list', type: 'movie', providerId: null, isFavorite: true })],
      items: createAssets(3, 'movie'),
    });
    await vi.waitFor(() => expect(browse.counts.state.get().get('list')).toBe(3), 5000);
    await browse.flow.openPlaylist('list');
    expect(shell.onOpenPlaylistRoute).toHaveBeenCalledWith('movies', 'list');
    expect(browse.place.state.get().openedPlaylistId).toBeNull();
  });

  test("a playlist shows its provider's number until its items are there to be counted", async () => {
    const playlists = ['unfetched', 'list'].map((id, sort) => createPlaylist({ id, sort, itemCount: 40 }));
    const { browse } = await createTestBrowse({ playlists, items: createAssets(3) });
    await vi.waitFor(() => expect([...browse.counts.state.get().values()]).toEqual([40, 3]), 5000);
  });

  test('a library that fails ends the wait and says so', async () => {
    const { browse, settle } = await createTestBrowse();
    const toasts = recordToasts();
    vi.spyOn(browse.services.library.providers, 'getActive').mockRejectedValue(new Error('broken'));
    reload();
    await settle();
    expect(selectLoadState(browse)).toBe('idle');
    expect(selectView(browse)).toBe('support');
    expect(toasts).toHaveLength(1);
  });

  test('a page that fails is told once, and read again only when asked for', async () => {
    const { browse, setInput, settle } = await createTestBrowse({ playlists: createPlaylists(60) });
    setInput({ playlistSearchQuery: 'l60' });
    await settle();
    const toasts = recordToasts();
    const { playlists } = browse.services.library;
    const list = playlists.listByProviderAndType;
    const read = vi
      .spyOn(playlists, 'listByProviderAndType')
      .mockImplementation((id, types, page) => (page?.offset ? offline() : list(id, types, page)));
    setInput({ playlistSearchQuery: 'l' });
    await settle();
    expect([read.mock.calls.length, toasts.length]).toEqual([2, 1]);
    read.mockRestore();
    expect(await browse.playlists.ensureAllPlaylistsLoaded()).toHaveLength(60);
  });
});

describe('the items', () => {
  test.each([
    ['live/list', 'grid', 18],
    ['movies/list', 'list', 18],
    ['movies/list', 'grid', 60],
  ] as const)('%s as a %s begins with %i', async (route, viewMode, count) => {
    const items = createAssets(70, route.startsWith('live') ? 'live' : 'movie');
    const { browse } = await createTestBrowse({ route, items, input: { viewMode } });
    expect(browse.items.state.get()).toMatchObject({ hasMore: true, items: { length: count } });
    expect(browse.place.state.get().selectedItemId).toBe('a1');
  });

  test("the route's item goes first, and paging neither skips one nor lists it twice", async () => {
    const items = createAssets(60);
    const { browse } = await createTestBrowse({ route: 'live/list/a30', items });
    expect(browse.place.state.get().selectedItemId).toBe('a30');
    for (let batch = 0; batch < 3; batch++) await browse.items.loadMoreItems();
    expect(browse.items.state.get().hasMore).toBe(false);
    expect(browse.items.state.get().ids).toEqual(['a30', ...idsOf(items).filter((id) => id !== 'a30')]);
  });

  test('a view that asks for more as soon as it shows a batch gets all items', async () => {
    const { browse, settle } = await createTestBrowse({ route: 'live/list', items: createAssets(60) });
    onTestFinished(browse.items.state.subscribe(() => void browse.items.loadMoreItems()));
    await browse.items.loadMoreItems();
    await settle();
    expect(browse.items.state.get().ids).toHaveLength(60);
  });

  test('an item of another playlist selects nothing; a series selects its copy', async () => {
    const { browse, goto, settle } = await createTestBrowse({
      route: 'series/list/other',
      items: [
        createSeries({ id: 'first' }),
        createSeries({ id: 'other', playlistId: 'elsewhere' }),
        createSeries({ id: 'copy', sort: 2, sourceSeriesId: 'original' }),
      ],
    });
    expect(browse.place.state.get()).toMatchObject({ selectedItemId: null, isDetailView: false });
    goto('series/list/original');
    await settle();
    expect(browse.place.state.get().selectedItemId).toBe('copy');
  });

  test('the focus asks for more near the end, and a reload keeps what was loaded in view', async () => {
    const { browse, settle } = await createTestBrowse({ route: 'live/list', items: createAssets(60) });
    browse.flow.handleItemFocus('a7', 6);
    await settle();
    expect(browse.items.state.get().items).toHaveLength(18);
    browse.flow.handleItemFocus('a8', 7);
    await settle();
    await browse.services.library.assets.upsert(createAsset({ id: 'a30', sort: 30, name: 'Renamed' }));
    reload();
    await Promise.resolve();
    expect([selectLoadState(browse), selectIsBlockingCatalogLoad(browse)]).toEqual(['catalog', false]);
    await settle();
    expect(browse.items.state.get().items).toHaveLength(36);
    expect(browse.items.find('a30')?.name).toBe('Renamed');
    expect(browse.place.state.get().selectedItemId).toBe('a8');
  });

  test("a slow playlist's items never show under the next one", async () => {
    const slow = createLateAnswer<ReturnType<typeof createAssets>>();
    const { browse, goto, settle } = await createTestBrowse({
      route: 'live/l1',
      playlists: createPlaylists(2),
      remote: {
        listAssetsByPlaylist: async (_, { id }) =>
          id === 'l1' ? slow.ask() : [createAsset({ id: 'quick', playlistId: id })],
      },
    });
    expect(selectIsBlockingCatalogLoad(browse)).toBe(true);
    goto('live/l2');
    await settle();
    slow.give(createAssets(2, 'live', { playlistId: 'l1' }));
    await settle();
    expect(browse.items.state.get()).toMatchObject({ playlistId: 'l2', ids: ['quick'] });
  });

  test("a late page of one playlist never joins the next one's items", async () => {
    const items = ['l1', 'l2'].flatMap((playlistId) =>
      createAssets(40, 'live', { playlistId }).map((item) => ({ ...item, id: `${playlistId}-${item.id}` })),
    );
    const playlists = createPlaylists(2);
    const { browse, goto, settle } = await createTestBrowse({ route: 'live/l1', playlists, items });
    const late = createLateAnswer<typeof items>();
    vi.spyOn(browse.services.catalog, 'getPlaylistItemsBatch').mockImplementationOnce(late.ask);
    const page = browse.items.loadMoreItems();
    goto('live/l2');
    await settle();
    late.give(items.slice(18, 36));
    await page;
    // The items that came late belong to the first playlist, and must not be added to the second.
    expect(browse.items.state.get().ids).toEqual(idsOf(items.slice(40, 58)));
  });

  test("a failure says why, and isn't remembered", async () => {
    const toasts = recordToasts();
    const listAssetsByPlaylist = vi.fn(async () => createAssets(1)).mockImplementationOnce(offline);
    const { browse, back, settle } = await createTestBrowse({
      route: 'live/list',
      remote: { listAssetsByPlaylist },
    });
    expect(toasts).toEqual(['Could not reach the provider server.']);
    back();
    await settle();
    await browse.flow.openPlaylist('list');
    await settle();
    expect(browse.items.state.get()).toMatchObject({ errorKey: null, ids: ['a1'] });
  });

  test('a playlist that is opened again at once shows the edit made in it', async () => {
    const { browse, goto, settle } = await createTestBrowse({ route: 'live/list', items: createAssets(2) });
    await browse.services.writes.removeItems('list', ['a1']);
    for (const route of ['live', 'live/list']) {
      goto(route);
      await settle();
    }
    expect(browse.items.state.get().ids).toEqual(['a2']);
  });

  test('films are sorted as an earlier version stored it, and as chosen; channels never', async () => {
    const key = 'qelvo:browse:detail-sort-preference:v1:vod';
    localStorage.setItem(key, 'name-desc');
    const live = await createTestBrowse({ route: 'live/list', items: createAssets(2) });
    expect(live.browse.items.state.get().ids).toEqual(['a1', 'a2']);

    const { browse, settle } = await createTestBrowse({
      route: 'movies/list',
      items: createAssets(2, 'movie'),
    });
    expect(browse.items.state.get().ids).toEqual(['a2', 'a1']);
    expect(await browse.services.storage.getItem(key)).toBe('name-desc');
    browse.flow.applySortOption('name-asc');
    await settle();
    expect(browse.items.state.get().ids).toEqual(['a1', 'a2']);
    expect([await browse.services.storage.getItem(key), browse.refresh.state.get()]).toEqual([
      'name-asc',
      'idle',
    ]);
  });
});
