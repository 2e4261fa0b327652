// @vitest-environment happy-dom
import { appLibraryDatabase } from '@qelvo/library';
import { createPlaylist } from '@qelvo/library/testing';
import { expect, it } from 'vitest';
import { renderHook, waitFor } from '../testing';
import { useSceneTitle } from './useSceneTitle';

// "news" is stored, so its name must appear; "gone" isn't, so the route's label must.
it.each([
  ['news', 'News'],
  ['gone', 'Live TV'],
])('shows no other title on the way to that of the playlist "%s"', async (playlistId, title) => {
  await appLibraryDatabase.playlists.upsert(createPlaylist({ id: 'news', name: 'News' }));
  // Collects each different title in order of appearance, so a label flashing up before "News"
  // would fail the test.
  const shown = new Set<string>();
  renderHook(() => shown.add(useSceneTitle(playlistId, 'Live TV')));
  await waitFor(() => expect([...shown]).toEqual(['', title]));
});
