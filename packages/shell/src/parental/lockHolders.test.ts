// @vitest-environment happy-dom
import {
  cloneAssetIntoPlaylist,
  cloneEpisodeIntoPlaylist,
  cloneSeriesIntoPlaylist,
  appLibraryDatabase as library,
  type SavedReference,
  appLibraryWrites as writes,
} from '@qelvo/library';
import { createAsset, createPlaylist, createSeries } from '@qelvo/library/testing';
import { beforeEach, expect, it } from 'vitest';
import { rememberLockHolders } from './lockHolders';
import { isCatalogItemProtected, isReferenceProtected } from './protection';

const film = createAsset({ id: 'film', playlistId: 'list' });
const show = createSeries({ id: 'show', playlistId: 'list' });
const episode = createAsset({ id: 'episode', playlistId: 'list', seriesId: 'show' });
const filmCopy = cloneAssetIntoPlaylist(cloneAssetIntoPlaylist(film, 'other'), 'mine');
const showCopy = cloneSeriesIntoPlaylist(show, 'mine');
const episodeCopy = cloneEpisodeIntoPlaylist(episode, 'mine', showCopy.id);
const copies = [filmCopy, showCopy, episodeCopy];

/** Returns a reference without a `playlistId`, like the references of downloads. */
const referTo = ({ id }: { id: string }) => ({ id, kind: 'asset' }) as SavedReference;

const locks = [
  ['their playlist', () => writes.lockPlaylists(['list'], true)],
  ['themselves', () => writes.lockItems('list', ['film', 'show'], true)],
] as const;

beforeEach(async () => {
  for (const key of await library.adapter.listKeys('qelvo:lock-holders'))
    await library.adapter.removeItem(key);
  await library.importSnapshot({
    providers: [],
    guides: [],
    playlists: ['list', 'mine'].map((id) => createPlaylist({ id })),
    series: [show, showCopy],
    assets: [film, episode, filmCopy, episodeCopy],
  });
});

it.each(locks)(
  'copies follow sources locked by %s, also after a refresh has removed them',
  async (_, lock) => {
    const readLocks = () => Promise.all(copies.map(isCatalogItemProtected));
    expect(await readLocks()).toEqual([false, false, false]);
    await lock();
    expect(await readLocks()).toEqual([true, true, true]);
    await library.assets.removeMany(['film', 'episode']);
    await library.series.remove('show');
    expect(await readLocks()).toEqual([true, true, true]);
  },
);

it('copies follow a source that its provider has moved into a locked playlist', async () => {
  await library.playlists.upsert(createPlaylist({ id: 'moved', isProtected: true }));
  await library.assets.upsert({ ...film, playlistId: 'moved' });
  await library.series.upsert({ ...show, playlistId: 'moved' });
  expect(await Promise.all(copies.map(isCatalogItemProtected))).toEqual([true, true, true]);
});

it('locking a copy leaves its source free', async () => {
  await writes.lockPlaylists(['mine'], true);
  expect(await Promise.all([film, show, episode].map(isCatalogItemProtected))).toEqual([false, false, false]);
});

it.each(locks)('downloads of items locked by %s stay locked when every record is gone', async (_, lock) => {
  const downloads = [film, episode, filmCopy, episodeCopy].map(referTo);
  for (const reference of downloads) await rememberLockHolders(reference);
  // After this, only the ids that `rememberLockHolders` has stored tell which series the episodes belong to.
  await library.assets.removeMany(['episode', episodeCopy.id]);
  expect(await Promise.all(downloads.map(isReferenceProtected))).not.toContain(true);
  await lock();
  await library.importSnapshot(null);
  expect(await Promise.all(downloads.map(isReferenceProtected))).not.toContain(false);
});

it('a page made of a history entry has the lock of the deleted item', async () => {
  await writes.lockItems('list', ['film'], true);
  await library.assets.remove('film');
  expect(await isCatalogItemProtected(film)).toBe(true);
});

it('history, downloads and copies are locked with a title that its provider has put into a second list', async () => {
  const id = 'xtream:p:movie:asset:7';
  const buildIn = (list: number, idEnding = `:${list}`) =>
    createAsset({ id: id + idEnding, playlistId: `xtream:p:movie:playlist:${list}` });
  const earlier = buildIn(1, '');
  const copy = cloneAssetIntoPlaylist(earlier, 'mine');
  // A copy from a backup doesn't know from which list it was made.
  const restoredCopy = { ...copy, id: 'restored', sourcePlaylistId: null };
  await library.assets.upsertMany([earlier, copy, restoredCopy]);
  const earlierShow = createSeries({ id: 'xtream:p:serie:series:5', playlistId: 'shows' });
  const showEpisode = createAsset({ id: 'xtream:p:serie:5:episode:9', seriesId: earlierShow.id });
  await library.series.upsert(earlierShow);
  await library.assets.upsert(showEpisode);
  for (const each of [earlier, showEpisode]) await rememberLockHolders(referTo(each));
  await library.assets.removeMany([id, showEpisode.id]);
  await library.series.remove(earlierShow.id);
  await library.assets.upsertMany([buildIn(1), buildIn(2)]);
  await library.series.upsertMany(
    [1, 2].map((list) => ({ ...earlierShow, id: `${earlierShow.id}:${list}` })),
  );
  const readLocks = () =>
    Promise.all([
      isReferenceProtected({ ...referTo(earlier), playlistId: earlier.playlistId }),
      isReferenceProtected(referTo(earlier)),
      isCatalogItemProtected(copy),
      isCatalogItemProtected(restoredCopy),
      isReferenceProtected(referTo(showEpisode)),
    ]);
  for (const isLocked of [true, false]) {
    const list = isLocked ? 1 : 2;
    await writes.lockItems('', [buildIn(list).id, `${earlierShow.id}:${list}`], isLocked);
    expect(await readLocks()).toEqual(Array(5).fill(isLocked));
  }
});
