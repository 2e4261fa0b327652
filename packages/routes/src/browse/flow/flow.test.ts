// @vitest-environment happy-dom
import { XtreamBrowseError } from '@qelvo/catalog';
import { createAsset, createPlaylist, createProvider } from '@qelvo/library/testing';
import { createStore } from '@qelvo/shell';
import { afterEach, describe, expect, test, vi } from 'vitest';
import { buildRemoteReference } from '../../references/builders';
import type { BrowseInput } from '../contracts';
import { selectDetailItem, selectIsDetailPageOpen, selectLoadState, selectView } from '../selectors';
import { createTestBrowse } from '../testing/createTestBrowse';
import { createAssets, createLateAnswer, recordToasts } from '../testing/kit';
import type { BrowseAccess } from './gate';

const films = createAssets(3, 'movie');
const refuse = () => vi.fn(async () => false);
const watched = (id: string) => ({
  ...buildRemoteReference({
    providerId: 'p1',
    routeType: 'movie',
    playlist: { id: 'list', name: '' },
    item: createAsset({ id, name: 'Watched' }),
  }),
  playbackPosition: 1200,
  playbackDuration: 5400,
});

afterEach(() => void vi.useRealTimers());

describe('in and out', () => {
  test('playlist, page, and back by the same rows', async () => {
    const playlists = ['first', 'list'].map((id) => createPlaylist({ id, type: 'movie' }));
    const { browse, shell, back, settle } = await createTestBrowse({
      route: 'movies',
      playlists,
      items: films,
    });
    await browse.flow.openPlaylist('list');
    await settle();
    await browse.flow.activateItem('a2');
    expect([selectDetailItem(browse)?.id, location.hash]).toEqual(['a2', '#/movies/list/a2']);
    expect(selectLoadState(browse)).toBe('idle');

    back();
    await settle();
    expect(location.hash).toBe('#/movies/list');
    expect(browse.place.state.get()).toMatchObject({
      isDetailView: false,
      selectedItemId: 'a2',
    });
    back();
    await settle();
    expect([selectView(browse), location.hash]).toEqual(['playlists', '#/movies']);
    expect(browse.place.state.get().selectedPlaylistId).toBe('list');
    expect(shell.onOpenedPlaylistChange.mock.calls).toEqual([['list'], [null]]);
  });

  test('Favorites comes back at the playlist that was opened from it', async () => {
    const playlists = ['first', 'second'].map((id) =>
      createPlaylist({ id, providerId: null, isFavorite: true }),
    );
    const { browse } = await createTestBrowse({
      route: 'favorites',
      playlists,
      input: { lastFavoriteId: 'second' },
    });
    expect(browse.place.state.get().selectedPlaylistId).toBe('second');
  });

  test.each(['movies/list/a2', 'movie-detail/a2'])(
    'left by the sidebar, %s leaves no page behind',
    async (route) => {
      const { browse, goto, settle } = await createTestBrowse({ route, items: films });
      expect(selectIsDetailPageOpen(browse)).toBe(true);
      goto('movies');
      await settle();
      await browse.flow.openPlaylist('list');
      await settle();
      expect(selectIsDetailPageOpen(browse)).toBe(false);
      await browse.flow.activateItem('a3');
      expect(selectDetailItem(browse)?.id).toBe('a3');
    },
  );

  test('the page of a film that is gone from the library is built from the history', async () => {
    const { browse, goto, settle } = await createTestBrowse({ route: 'movies', items: films });
    await browse.services.userState.addHistory(watched('gone'));
    goto('movie-detail/gone');
    await settle();
    expect(selectView(browse)).toBe('direct-detail');
    expect(selectDetailItem(browse)).toMatchObject({ name: 'Watched', playerPosition: 1200 });
  });

  test('no list shows while the page that a route names is on its way', async () => {
    const { browse, settle } = await createTestBrowse({
      route: 'movie-detail/a1/playlist/list',
      items: films,
      access: { ensureItemAccess: () => new Promise(() => {}) },
    });
    await settle();
    expect([browse.place.state.get().openedPlaylistId, browse.route.isOpening()]).toEqual(['list', true]);
  });

  test('the preview follows only the row on which the focus rests', async () => {
    vi.useFakeTimers();
    const { browse } = await createTestBrowse({ route: 'movies/list', items: films });
    const previews = new Set<string | null>();
    browse.subscribe(() => previews.add(browse.place.state.get().previewItemId));
    for (const [row, { id }] of films.entries()) {
      browse.flow.handleItemFocus(id, row);
      await vi.advanceTimersByTimeAsync(100);
    }
    await vi.advanceTimersByTimeAsync(20);
    expect([...previews]).toEqual([null, 'a3']);
  });
});

describe('a route that leads nowhere', () => {
  const unavailable = 'Playback is not available for this item.';

  test.each<[route: string, shown: string, toasts: string[], access?: Partial<BrowseAccess>]>([
    ['live/gone/source/history', 'live', []],
    ['live/list/gone/player/source/history', 'live/list/source/history', [unavailable]],
    ['live-player/gone', 'live', [unavailable]],
    ['movies/list/a2', 'movies', [], { ensurePlaylistAccess: refuse() }],
    ['movies/list/a2', 'movies/list', [], { ensureItemAccess: refuse() }],
    ['movie-detail/a2/playlist/list', 'movies', [], { ensureItemAccess: refuse() }],
  ])('%s becomes that of the list in view, %s', async (route, shown, expectedToasts, access) => {
    const toasts = recordToasts();
    const { browse, settle } = await createTestBrowse({ route, items: films, access });
    await settle();
    expect([location.hash, toasts]).toEqual([`#/${shown}`, expectedToasts]);
    expect([selectIsDetailPageOpen(browse), browse.route.isOpening()]).toEqual([false, false]);
  });

  test('a playlist that is gone after a refresh gives its route up', async () => {
    const { browse, settle } = await createTestBrowse({ route: 'live/list' });
    await browse.services.library.playlists.remove('list');
    browse.playlists.reload();
    await settle();
    expect([selectView(browse), location.hash]).toEqual(['playlists', '#/live']);
  });

  test.each<[name: string, route: string, input: Partial<BrowseInput>]>([
    [
      'a past programme plays',
      'live/list/a1::catchup::1/player',
      { activePlaybackReferenceId: 'a1::catchup::1' },
    ],
    ["the playlist is another provider's", 'live/theirs', {}],
  ])('stays when %s', async (_name, route, input) => {
    const { goto, setInput, settle } = await createTestBrowse({
      route: 'live/list',
      providers: [createProvider({ id: 'p1', isActive: true }), createProvider({ id: 'p2' })],
      playlists: [createPlaylist({ id: 'list' }), createPlaylist({ id: 'theirs', providerId: 'p2' })],
    });
    setInput(input);
    goto(route);
    await settle();
    expect(location.hash).toBe(`#/${route}`);
  });

  test('stays when the playlists could not be read, and opens its playlist later', async () => {
    const { browse, settle } = await createTestBrowse({ route: 'live/list' });
    vi.spyOn(browse.services.library.providers, 'getActive').mockRejectedValueOnce(new Error('broken'));
    browse.playlists.reload();
    await settle();
    expect(browse.place.state.get().openedPlaylistId).toBeNull();
    browse.playlists.reload();
    await settle();
    expect(browse.place.state.get().openedPlaylistId).toBe('list');
  });
});

describe('the gate', () => {
  test('a refused playlist stays closed, and its route asks once', async () => {
    const ensurePlaylistAccess = refuse();
    const { browse, shell, settle } = await createTestBrowse({
      route: 'movies/list/a1',
      items: films,
      access: { ensurePlaylistAccess },
    });
    browse.playlists.reload();
    await settle();
    expect(ensurePlaylistAccess).toHaveBeenCalledOnce();
    await browse.flow.openPlaylist('list');
    await settle();
    expect([selectView(browse), browse.route.isOpening()]).toEqual(['playlists', false]);
    expect(shell.onOpenedPlaylistChange.mock.calls).toEqual([[null]]);
    expect(browse.items.state.get().items).toEqual([]);
  });

  test.each(['movies/list/a2', 'movies/list/a2/player', 'movie-detail/a2'])(
    'a refused item at %s is neither shown nor played',
    async (route) => {
      const access = { ensureItemAccess: refuse() };
      const { browse, shell } = await createTestBrowse({ route, items: films, access });
      await browse.flow.activateItem('a2');
      expect(selectIsDetailPageOpen(browse)).toBe(false);
      expect(shell.onPlayReference).not.toHaveBeenCalled();
    },
  );

  test('a yes that comes after the route has changed opens nothing', async () => {
    const pin = createLateAnswer<boolean>();
    const { browse, goto, settle } = await createTestBrowse({
      route: 'live/list',
      access: { ensurePlaylistAccess: pin.ask },
    });
    goto('live');
    await settle();
    pin.give(true);
    await settle();
    expect(browse.place.state.get().openedPlaylistId).toBeNull();
  });

  test('nothing loads unasked for a locked item until its playlist is unlocked, which is told', async () => {
    const changes = createStore(0);
    const locked = createAsset({ id: 'locked', isProtected: true });
    const { browse, settle } = await createTestBrowse({
      route: 'live/list',
      access: { changes, isEnabled: () => true, isPlaylistScopeUnlocked: () => changes.get() > 0 },
    });
    const { isPassiveLoadBlockedForItem, revision } = browse.gate;
    expect([locked, createAsset({ id: 'free' })].map(isPassiveLoadBlockedForItem)).toEqual([true, false]);
    const before = revision.get();
    changes.set(1);
    await settle();
    expect(revision.get()).toBeGreaterThan(before);
    expect(isPassiveLoadBlockedForItem(locked)).toBe(false);
  });

  test("a page doesn't become another's when a dialog of the list beneath it selects a row", async () => {
    const { browse } = await createTestBrowse({ route: 'movies/list/a2', items: films });
    browse.edit.items.focusItemAtIndex(0);
    expect(selectDetailItem(browse)?.id).toBe('a2');
  });

  test("the page of an item that a reload has removed doesn't become another's", async () => {
    const { browse, settle } = await createTestBrowse({ route: 'movies/list/a2', items: films });
    await browse.services.library.assets.remove('a2');
    browse.playlists.reload();
    await settle();
    expect(selectIsDetailPageOpen(browse)).toBe(false);
  });
});

describe('playing', () => {
  test('a film goes on where it was left; what has no address says so', async () => {
    const toasts = recordToasts();
    const { browse, shell, setInput, settle } = await createTestBrowse({
      route: 'movies/list',
      items: films,
    });
    await browse.services.userState.addHistory(watched('a1'));
    setInput({ userStateRevision: 1 });
    await settle();
    await browse.flow.handlePlayReference({ ...watched('a1'), playbackPosition: null });
    await browse.flow.handlePlayChannel(createAsset({ id: 'silent', url: '' }));
    expect(shell.onPlayReference.mock.calls).toMatchObject([
      [{ id: 'a1', playbackPosition: 1200 }, undefined],
    ]);
    expect(toasts).toEqual(['Playback is not available for this item.']);
  });

  test('a favourite goes on where it was left whichever provider is active, and is one entry', async () => {
    const { browse, shell, setInput, settle } = await createTestBrowse({
      route: 'movies/mine',
      providers: ['p1', 'p2'].map((id) => createProvider({ id, isActive: id === 'p1' })),
      playlists: [createPlaylist({ id: 'mine', type: 'movie', providerId: null, isFavorite: true })],
      items: createAssets(1, 'movie', { playlistId: 'mine', providerId: null }),
    });
    const play = async () => {
      const [copy] = browse.items.state.get().items;
      if (copy) await browse.flow.handlePlayReference(browse.flow.buildReference(copy));
      return shell.onPlayReference.mock.lastCall?.[0] ?? expect.fail('Nothing was played.');
    };
    const { userState, library } = browse.services;
    await userState.addHistory({ ...(await play()), playbackPosition: 1200 });
    await library.providers.setActive('p2');
    setInput({ userStateRevision: 1 });
    browse.playlists.reload();
    await settle();
    const resumed = await play();
    expect(resumed.playbackPosition).toBe(1200);
    await userState.addHistory(resumed);
    expect(await userState.listHistory()).toHaveLength(1);
  });

  test("a channel's route shows no list on the way to its player, unless the player doesn't come", async () => {
    const pin = createLateAnswer<boolean>();
    const { browse, settle } = await createTestBrowse({
      route: 'live/list/a2/player',
      items: createAssets(3),
      access: { ensureReferenceAccess: pin.ask },
    });
    expect(browse.route.isOpening()).toBe(true);
    pin.give(false);
    await settle();
    expect([selectView(browse), browse.route.isOpening()]).toEqual(['live', false]);
  });

  test.each(['live-player/a2', 'live/list/a2/player'])('%s starts its channel once', async (route) => {
    const { browse, shell, goto, setInput, settle } = await createTestBrowse({
      route,
      items: createAssets(3),
    });
    browse.playlists.reload();
    await settle();
    // The person has switched to another channel in the player, and the route now names this channel.
    setInput({ activePlaybackReferenceId: 'a3' });
    goto(route.replace('a2', 'a3'));
    await settle();
    setInput({ activePlaybackReferenceId: null });
    await settle();
    expect(shell.onPlayReference.mock.calls).toMatchObject([[{ id: 'a2', playlistId: 'list' }, undefined]]);
    expect(browse.place.state.get()).toMatchObject({ openedPlaylistId: 'list', selectedItemId: 'a3' });
  });
});

test('a refresh keeps the library while the provider is out of reach, and replaces it afterwards', async () => {
  const toasts = recordToasts();
  const listPlaylists = vi
    .fn(async (_: unknown, type: string) => (type === 'live' ? [createPlaylist({ id: 'list' })] : []))
    .mockRejectedValueOnce(new XtreamBrowseError('network', 'offline'));
  const { browse, settle } = await createTestBrowse({
    route: 'live/list',
    items: createAssets(2),
    remote: { listPlaylists },
  });
  await browse.flow.handleRefresh();
  await settle();
  expect(toasts).toEqual(['Could not reach the provider server.']);
  expect(await browse.services.library.assets.countByPlaylist('list', 'live')).toBe(2);

  await browse.flow.handleRefresh();
  expect(browse.refresh.state.get()).toBe('loading');
  await settle();
  expect([browse.items.state.get().ids, browse.refresh.state.get()]).toEqual([[], 'idle']);
  expect(browse.place.state.get().openedPlaylistId).toBe('list');
});

test("a refresh of the person's own list reads it again, and leaves the provider's lists alone", async () => {
  const { browse, settle } = await createTestBrowse({
    route: 'movies/mine',
    playlists: [createPlaylist({ id: 'mine', type: 'movie', providerId: null, isFavorite: true })],
    items: createAssets(2, 'movie', { playlistId: 'mine', providerId: null }),
  });
  const refresh = vi.spyOn(browse.services.catalog, 'refreshProviderCatalog');
  await browse.services.library.assets.remove('a1');
  await browse.flow.handleRefresh();
  await settle();
  expect([browse.items.state.get().ids, browse.refresh.state.get()]).toEqual([['a2'], 'idle']);
  expect(refresh).not.toHaveBeenCalled();
});
