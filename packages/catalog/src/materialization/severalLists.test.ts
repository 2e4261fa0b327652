import { type Asset, createLibraryWrites, createLockTest } from '@qelvo/library';
import { createPick } from '@qelvo/library/testing';
import { expect, it, vi } from 'vitest';
import { startRun } from '../testing/materialization';
import { createProvider } from '../testing/provider';
import { findTitle } from './titleRecords';

// Random actions change the categories of an Xtream server's films, the library and the parental locks. After
// each action, every film must be in each of its lists once, and locked in all of them or in none.

const provider = createProvider();
const films = [1, 2, 3, 4];
const categories = [1, 2, 3];
const deeds = [
  'move',
  'move',
  'update',
  'refresh',
  'open',
  'open',
  'search',
  'lock',
  'lock',
  'lockList',
  'deleteList',
] as const;

/** `lists` has the categories of each film, in the order in which the server names them. */
function servePanel(lists: ReadonlyMap<number, readonly number[]>) {
  const answers: Record<string, (category: string | null) => readonly object[]> = {
    get_vod_categories: () =>
      [...new Set([...lists.values()].flat())].map((id) => ({
        category_id: `${id}`,
        category_name: `${id}`,
      })),
    get_vod_streams: (category) =>
      [...lists]
        .filter(([, ids]) => !category || ids.includes(Number(category)))
        .map(([film, ids]) => ({
          stream_id: film,
          name: `Film ${film}`,
          category_id: category ?? ids[0],
          category_ids: ids,
        })),
  };
  vi.stubGlobal('fetch', async (url: string) => {
    const query = new URL(url).searchParams;
    return Response.json(answers[query.get('action') ?? '']?.(query.get('category_id')) ?? []);
  });
}

it.each([...Array(30).keys()])('keeps films and their locks in their lists on walk %i', async (seed) => {
  const pick = createPick(seed);
  const lists = new Map(films.map((film) => [film, [1]]));
  servePanel(lists);
  const { service, database } = startRun();
  const writes = createLibraryWrites({ library: database, getCatalog: () => service });
  const listPlaylists = () => service.ensurePlaylists(provider, 'movie');

  const walk: string[] = [];
  const movedAt = new Map<number, number>();
  const loadedAt = new Map<number, number>();
  const lockedFilms = new Set<number>();
  const seen = new Map<string, Asset>();

  const actions = {
    move(film: number) {
      const order = categories.toSorted(() => pick([-1, 1]));
      lists.set(film, order.slice(0, pick(categories)));
      movedAt.set(film, walk.length);
      return lists.get(film);
    },
    async update() {
      await service.syncProviderCatalog(provider);
      for (const list of categories) loadedAt.set(list, walk.length);
    },
    async refresh() {
      await service.refreshProviderCatalog(provider);
      loadedAt.clear();
    },
    async open() {
      const playlist = pick(await listPlaylists());
      await service.ensurePlaylistItems(provider, playlist);
      await service.waitForPlaylistItemsPersistence(provider, playlist);
      if (!loadedAt.has(playlist.xtreamId)) loadedAt.set(playlist.xtreamId, walk.length);
      return playlist.xtreamId;
    },
    async search(film: number) {
      const request = { type: 'movie', query: `Film ${film}`, limit: 5 } as const;
      expect(await service.searchProviderCatalog(provider, request)).toHaveLength(1);
    },
    async lock() {
      const playlist = pick(await listPlaylists());
      const item = pick(await database.assets.listByPlaylist(playlist.id));
      if (!item) return;
      await writes.lockItems(playlist.id, [item.id], !item.isProtected);
      if (item.isProtected) lockedFilms.delete(item.xtreamId);
      else lockedFilms.add(item.xtreamId);
      return `${item.xtreamId}/${playlist.xtreamId}`;
    },
    /** Unlocking a list unlocks its films in their other lists, too. */
    async lockList() {
      await actions.update();
      const { id, xtreamId: list, isProtected } = pick(await listPlaylists());
      await writes.lockPlaylists([id], !isProtected);
      if (isProtected)
        for (const film of films) if (lists.get(film)?.includes(list)) lockedFilms.delete(film);
      return `${list} ${!isProtected}`;
    },
    /** Deleting a locked list locks the films that are in no other list. */
    async deleteList() {
      await actions.update();
      const { id, xtreamId: list, isProtected } = pick(await listPlaylists());
      await writes.removePlaylist(id);
      if (isProtected)
        for (const film of films) if (`${lists.get(film)}` === `${list}`) lockedFilms.add(film);
      return list;
    },
  };

  await actions.update();
  for (let step = 0; step < 40; step += 1) {
    const deed = pick(deeds);
    const film = pick(films);
    walk.push(deed);
    walk.push(`${(await actions[deed](film)) ?? film}`);

    const isLocked = createLockTest(await database.listLocks());
    for (const { id, xtreamId: list } of await listPlaylists()) {
      const items = await database.assets.listByPlaylist(id);
      const stored = items.map(({ xtreamId }) => xtreamId).sort();
      const listed = films.filter(
        (each) => lists.get(each)?.includes(list) && (loadedAt.get(list) ?? -1) > (movedAt.get(each) ?? -1),
      );
      const message = `list ${list} after ${walk.join(', ')}`;
      expect(stored, message).toEqual([...new Set(stored)]);
      expect(stored, message).toEqual(expect.arrayContaining(listed));
      for (const item of items) {
        const wanted = lockedFilms.has(item.xtreamId);
        expect([item.isProtected, isLocked(item.id)], message).toEqual([wanted, wanted]);
        seen.set(item.id, item);
      }
    }
  }

  await actions.update();
  for (const { id, playlistId, xtreamId } of seen.values()) {
    expect(await findTitle(database, id, playlistId)).toMatchObject({ xtreamId });
  }
});

it('keeps a film that an update moves to another list while a person opens the old one', async () => {
  const lists = new Map(films.map((film) => [film, [1]]));
  servePanel(lists);
  const { service, database } = startRun();
  await service.syncProviderCatalog(provider);
  const [oldList] = await service.ensurePlaylists(provider, 'movie');
  if (!oldList) throw new Error('The panel has no list.');
  lists.set(4, [2]);

  const { assets, libraryStore } = database;
  const { removeMany } = assets;
  const { replaceAssetsForProviderAndType } = libraryStore;
  // The person opens the old list when the update is about to store the films. If the list then removes some,
  // it does so only after the update.
  const removal = new Promise<void>((resolve) => {
    vi.spyOn(assets, 'removeMany').mockImplementation(async (ids) => {
      resolve();
      await update;
      await removeMany(ids);
    });
  });
  let opening: Promise<void> | undefined;
  vi.spyOn(libraryStore, 'replaceAssetsForProviderAndType').mockImplementation(async (...input) => {
    opening ??= service
      .ensurePlaylistItems(provider, oldList)
      .then(() => service.waitForPlaylistItemsPersistence(provider, oldList));
    await Promise.race([removal, opening]);
    await replaceAssetsForProviderAndType(...input);
  });
  const update = service.syncProviderCatalog(provider);
  await update;
  await opening;
  expect((await database.exportSnapshot()).assets).toHaveLength(films.length);
});
