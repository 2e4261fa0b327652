// @vitest-environment happy-dom
import { appLibraryDatabase as library, type Playlist } from '@qelvo/library';
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { sendAppEvent } from '../events';
import { loadHomeDashboardCounts } from '../sidebar/sidebarCounts';
import { render } from '../testing';
import { useSidebarCounts } from './useSidebarCounts';

/**
 * The screen and the revision are fixed, so neither can cause the second count. Only the event
 * raises the hook's reload counter.
 */
const Favorites = () => useSidebarCounts('favorites', 0).favorites;

it('counts again when playlists have changed, though the page stays', async () => {
  render(<Favorites />);
  await act(() => loadHomeDashboardCounts({ userStateRevision: 0 }));
  expect(document.body.textContent).toBe('0');
  await library.playlists.upsert({ id: 'mine', type: 'live', isFavorite: true } as Playlist);
  act(() => void sendAppEvent('qelvo:reload-playlists', { source: 'playlist-management:create' }));
  await vi.waitFor(async () => {
    // An empty async `act` lets pending promises and React updates finish, so each retry compares
    // the text after them.
    await act(async () => {});
    expect(document.body.textContent).toBe('1');
  });
});
