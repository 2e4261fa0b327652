// @vitest-environment happy-dom
import 'fake-indexeddb/auto';
import {
  createCatalogMaterializationService,
  createM3uCachedCatalogBrowser,
  createXtreamRemoteCatalogBrowser,
} from '@qelvo/catalog';
import {
  type Asset,
  appStorageAdapter,
  createLibraryWrites,
  appLibraryDatabase as library,
  type Playlist,
  type Series,
} from '@qelvo/library';
import { createPick, createPlaylist, createProvider } from '@qelvo/library/testing';
import { expect, it, vi } from 'vitest';
import { isCatalogItemProtected, isPlaylistProtectedById } from './protection';

// Random actions change the library and also `things`, a simple model of it that follows `rules`. After each
// action both must have the same locks.

interface Thing {
  readonly name: string;
  readonly list?: Thing | undefined;
  /** The item from which this one was copied. */
  source?: Thing | undefined;
  isLocked?: boolean;
  /** Deleted by a person. The next refresh or update brings it back. */
  isDeleted?: boolean;
}

/** True when `thing` is locked, or the playlist that contains it, or the original that it was copied from. */
const asksForPin = (thing?: Thing): boolean =>
  !!thing && (thing.isLocked || asksForPin(thing.list) || asksForPin(thing.source));

const rules = {
  lock(_: readonly Thing[], thing: Thing) {
    thing.isLocked = true;
  },
  /** Also unlocks the items in `thing`. */
  unlock(things: readonly Thing[], thing: Thing) {
    for (const each of things) if (each === thing || each.list === thing) each.isLocked = false;
  },
  /** Deleting a locked record unlocks nothing: its items and copies get locks of their own. */
  delete(things: readonly Thing[], thing: Thing) {
    thing.isDeleted = true;
    for (const each of things) {
      const isLeft = [each.list, each.source, each.source?.list].includes(thing) && !each.isDeleted;
      if (thing.isLocked && isLeft) Object.assign(each, { isLocked: true, source: undefined });
    }
  },
};

const provider = createProvider({ id: 'p1', isXtream: false, url: 'http://lists.example/all.m3u' });

/**
 * Some entries have the same title, and two have the same address. `picture` is different for each entry and
 * never changes.
 */
const createEntries = () => [
  { picture: 'a', group: 'News', title: 'One', address: 'live/1' },
  { picture: 'b', group: 'News', title: 'One', address: 'live/2' },
  { picture: 'c', group: 'News', title: 'Two', address: 'live/3' },
  { picture: 'd', group: 'Kids', title: 'One', address: 'live/4' },
  { picture: 'e', group: 'Kids', title: 'One HD', address: 'live/1' },
  { picture: 'f', group: 'Shows', title: 'Dark S01E01', address: 'dark' },
  { picture: 'g', group: 'Shows', title: 'Fog S01E01', address: 'fog' },
];

async function start() {
  let now = Date.now();
  // The id of a copy contains the time, so each call must return another time.
  vi.spyOn(Date, 'now').mockImplementation(() => ++now);
  const entries = createEntries();
  const writeEntry = ({ picture, group, title, address }: (typeof entries)[number]) =>
    `#EXTINF:-1 tvg-logo="${picture}" group-title="${group}",${title}\nhttp://tv.example/${address}\n`;
  vi.stubGlobal('fetch', async () => new Response(`#EXTM3U\n${entries.map(writeEntry).join('')}`));
  const catalog = createCatalogMaterializationService({
    adapter: appStorageAdapter,
    database: library,
    xtreamBrowser: createXtreamRemoteCatalogBrowser(),
    m3uBrowser: createM3uCachedCatalogBrowser(),
  });
  await catalog.clearProvider(provider.id);
  await library.changeLocks(() => []);
  await library.importSnapshot({
    providers: [provider],
    playlists: (['live', 'serie'] as const).map((type) =>
      createPlaylist({ id: type, type, isFavorite: true, providerId: null }),
    ),
    series: [],
    assets: [],
    guides: [],
  });

  return {
    entries,
    writes: createLibraryWrites({ library, getCatalog: () => catalog }),
    async renew(way: 'syncProviderCatalog' | 'refreshProviderCatalog') {
      await catalog[way](provider);
      for (const type of ['live', 'serie'] as const) {
        for (const playlist of await catalog.ensurePlaylists(provider, type)) {
          await catalog.ensurePlaylistItems(provider, playlist);
          await catalog.waitForPlaylistItemsPersistence(provider, playlist);
        }
      }
    },
  };
}

const describeState = (isLocked = false, asks = false) =>
  `${isLocked ? 'locked' : 'not locked'}, ${asks ? 'asks' : 'opens'}`;

const listNames = new Map<string | null, string>();

/**
 * Returns a map with the id and lock state of each playlist and item. The key of a playlist is its name without
 * the "!" that a renaming adds, such as "News". "News/a" is the item in it whose `picture` is "a".
 */
async function readRecords() {
  const { playlists, assets, series } = await library.exportSnapshot();
  for (const { id, name } of playlists) listNames.set(id, name.replaceAll('!', ''));
  const read = async (name: string, { id, isProtected }: Playlist | Asset | Series, asks: Promise<boolean>) =>
    [name, { id, state: describeState(isProtected, await asks) }] as const;
  const titles = [...assets.filter(({ seriesId }) => !seriesId), ...series];
  return new Map(
    await Promise.all([
      ...playlists.map((list) => read(listNames.get(list.id) ?? '', list, isPlaylistProtectedById(list.id))),
      ...titles.map((title) =>
        read(`${listNames.get(title.playlistId)}/${title.iconUrl}`, title, isCatalogItemProtected(title)),
      ),
    ]),
  );
}

it.each([...Array(40).keys()])('keeps its rules on walk %i', async (seed) => {
  const pick = createPick(seed);
  const { entries, writes, renew } = await start();
  await renew('syncProviderCatalog');
  const things: Thing[] = [];
  for (const name of [...(await readRecords()).keys()].sort()) {
    things.push({ name, list: things.find((list) => name.startsWith(`${list.name}/`)) });
  }
  const isOwn = ({ name }: Thing) => /^(live|serie)/.test(name);

  /**
   * The provider may rename `thing` only if nothing was copied from it and nothing is deleted. Otherwise the
   * app couldn't match the new name with the copies or the deleted records.
   */
  const mayChange = (thing: Thing) =>
    things.every(({ isDeleted, source }) => !isDeleted && ![source, source?.list].includes(thing));
  function changeAtProvider({ name, list }: Thing) {
    for (const entry of entries) {
      if (entry.group.replaceAll('!', '') === name) entry.group += '!';
      if (list && list.name !== 'Shows' && name.endsWith(`/${entry.picture}`)) {
        entry[pick(['title', 'address'] as const)] += '!';
      }
    }
  }

  const walk: string[] = [];
  for (let step = 0; step < 30; step += 1) {
    const records = await readRecords();
    const findId = (thing?: Thing) => records.get(thing?.name ?? '')?.id ?? '';
    const present = things.filter(({ isDeleted, list }) => !isDeleted && !list?.isDeleted);
    const deed = pick(['lock', 'unlock', 'copy', 'delete', 'refresh', 'update'] as const);
    const thing = pick(deed === 'unlock' ? present.filter(({ isLocked }) => isLocked) : present);
    if (!thing) continue;
    const { name, list } = thing;
    walk.push(`${deed} ${name}`);

    if (deed === 'lock' || deed === 'unlock') {
      const isProtected = deed === 'lock';
      if (list) await writes.lockItems(findId(list), [findId(thing)], isProtected);
      else await writes.lockPlaylists([findId(thing)], isProtected);
      rules[deed](things, thing);
    } else if (deed === 'refresh' || deed === 'update') {
      if (!isOwn(thing) && mayChange(thing)) changeAtProvider(thing);
      await renew(deed === 'update' ? 'syncProviderCatalog' : 'refreshProviderCatalog');
      for (const each of things) each.isDeleted = false;
    } else if (deed === 'delete' && (list || !isOwn(thing))) {
      if (list) await writes.removeItems(findId(list), [findId(thing)]);
      else await writes.removePlaylist(findId(thing));
      // A deletion leaves some writes for later. This edit changes nothing, but ends only after them.
      await writes.lockPlaylists([], true);
      rules.delete(things, thing);
      if (isOwn(thing)) things.splice(things.indexOf(thing), 1);
    } else if (deed === 'copy' && list && !isOwn(thing)) {
      const target = things.find((own) => own.name === (list.name === 'Shows' ? 'serie' : 'live'));
      const copy = { name: name.replace(list.name, target?.name ?? ''), list: target, source: thing };
      if (things.some((known) => known.name === copy.name)) continue;
      await writes.copyItems(findId(list), [findId(thing)], findId(target));
      things.push(copy);
    }

    const actual = [...(await readRecords())].map(([known, { state }]) => [known, state]);
    const expected = things
      .filter(({ isDeleted }) => !isDeleted)
      .map((each) => [each.name, describeState(each.isLocked, asksForPin(each))]);
    expect(Object.fromEntries(actual), walk.join(', ')).toEqual(Object.fromEntries(expected));
  }
});
