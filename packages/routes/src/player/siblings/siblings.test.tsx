// @vitest-environment happy-dom

import { appCatalogMaterializationService as catalog } from '@qelvo/catalog';
import { appUserStateStore, appLibraryDatabase as library } from '@qelvo/library';
import { createAsset, createPlaylist } from '@qelvo/library/testing';
import { clickButton } from '@qelvo/shell/testing';
import { expect, it, vi } from 'vitest';
import { createAssets } from '../../browse/testing/kit';
import {
  channel,
  createSession,
  film,
  press,
  query,
  readFocused,
  showPlayer,
  wait,
} from '../testing/showPlayer';
import { resolveSameSeasonEpisodes } from './siblingItems';

it.each([
  { name: 'its own', seasons: [1, 2, 2], currentId: 'e1', expected: ['e1', 'e2'] },
  { name: 'the first, for an episode without one', seasons: [0, 1, 2], currentId: 'e0', expected: ['e1'] },
  { name: 'all episodes where there is none', seasons: [null, 0], currentId: 'e0', expected: ['e0', 'e1'] },
])('the season in the list: $name', ({ seasons, currentId, expected }) => {
  const episodes = seasons.map((season, index) => createAsset({ id: `e${index}`, season }));
  expect(resolveSameSeasonEpisodes(currentId, episodes).map(({ id }) => id)).toEqual(expected);
});

it('opens a long list at its channel, draws a few rows, and is read once', async () => {
  const channels = createAssets(2500, 'live', { url: 'http://media/live' });
  await library.playlists.upsert(createPlaylist({ id: 'list', type: 'live' }));
  const readPage = vi
    .spyOn(catalog, 'getPlaylistItemsBatch')
    .mockImplementation(async (_, offset, limit) => channels.slice(offset, offset + limit));
  const readRow = () => document.activeElement?.getAttribute('data-playback-sibling-id');
  const playing = { ...channel, id: 'a2000', playlistId: 'list' };
  const { draw, onPlayReference } = await showPlayer(playing);

  await wait(5000);
  await press('ArrowRight');
  await press('Enter');
  expect(onPlayReference).not.toHaveBeenCalled();
  await clickButton('Categories');
  await press('ArrowLeft');
  expect(readFocused()).toBe('Categories');

  await press('Enter');
  await press('ArrowDown');
  await draw(createSession({ ...playing, playbackPosition: 99 }));
  await wait(10_000);
  expect(readRow()).toBe('a2001');
  expect(document.querySelectorAll('.app-playback__siblings-item').length).toBeLessThan(30);

  await press('Enter');
  const [next] = onPlayReference.mock.lastCall ?? [];
  expect(onPlayReference.mock.calls).toMatchObject([
    [{ id: 'a2001', playlistId: 'list' }, { originType: 'player' }],
  ]);
  await draw(createSession(next ?? playing));
  await clickButton('Categories');
  expect(readRow()).toBe('a2001');
  expect(readPage.mock.calls.map(([, offset]) => offset)).toEqual([0, 1000, 2000]);
});

it('plays an episode from where the history of its series, or this player, left it', async () => {
  const episodes = createAssets(2, 'serie', { seriesId: 's', season: 1, url: 'http://media/episode' });
  await library.assets.upsertMany(episodes.map((episode, index) => ({ ...episode, xtreamId: index + 1 })));
  const first = { ...film, id: 'a1', routeType: 'serie', kind: 'episode', seriesId: 's' } as const;
  await appUserStateStore.addHistory({
    ...first,
    id: 's',
    kind: 'series',
    remoteId: 2,
    playbackPosition: 900,
  });
  const { draw, onPlayReference } = await showPlayer(first);

  await draw(createSession({ ...first, playbackPosition: 1800 }));
  await clickButton('Categories');
  expect(query('.app-playback__siblings-item--current .tv-progress span')?.style.width).toBe('50%');
  await press('ArrowDown');
  await press('Enter');
  await draw(createSession(onPlayReference.mock.lastCall?.[0] ?? first));
  await clickButton('Categories');
  await press('ArrowUp');
  await press('Enter');
  expect(onPlayReference.mock.calls).toMatchObject([
    [{ id: 'a2', kind: 'episode', playbackPosition: 900 }, undefined],
    [{ id: 'a1', playbackPosition: 1800 }, undefined],
  ]);
});
