// @vitest-environment happy-dom
import { describe, expect, it, vi } from 'vitest';
import { sendAppEvent } from '../events';
import { createSidebarCountsLoader } from './sidebarCounts';
import { buildDesktopSupportSubject } from './supportMail';

describe('counts', () => {
  // Each call makes a loader with caches of its own, so the tests share no counts. No provider is
  // active, so the 9 must not turn up in any result: `live`, `movies` and `series` have to stay 0.
  const setUp = () => {
    const listHistory = vi.fn(async () => []);
    const load = createSidebarCountsLoader({
      library: {
        providers: { getActive: async () => null },
        playlists: { countFavorites: async () => 0, countByProviderAndType: async () => 9 },
      },
      userState: { listHistory, listFavorites: async () => [] },
    });
    return { load, listHistory };
  };
  const reload = () => sendAppEvent('qelvo:reload-playlists', { source: 'playlist-management:create' });

  it('counts once for a revision, together for all who ask, and anew after a reload', async () => {
    const { load, listHistory } = setUp();
    // Both calls wait for the provider first. The one that goes on first stores its promise, and
    // the other finds it under the same key.
    const [first] = await Promise.all([load(1), load(1)]);
    // The count has ended by now, so this call is answered from the cache and not from a running
    // promise.
    await load(1);
    expect(first).toEqual({ history: 0, favorites: 0, live: 0, movies: 0, series: 0 });
    expect(listHistory).toHaveBeenCalledTimes(1);
    reload();
    await load(1);
    expect(listHistory).toHaveBeenCalledTimes(2);
  });

  it('does not keep what was counted while playlists were reloaded', async () => {
    const { load, listHistory } = setUp();
    listHistory.mockImplementationOnce(async () => {
      // The loader calls `listHistory` before it has stored the promise of the count as running.
      // This pause lets it do so first; otherwise the reload would find nothing to forget, and the
      // count would be kept.
      await Promise.resolve();
      reload();
      return [];
    });
    await load(1);
    // The first call still got its numbers, but they weren't cached, so this one has to read the
    // history a second time.
    await load(1);
    expect(listHistory).toHaveBeenCalledTimes(2);
  });
});

// The first date lies half an hour before midnight in UTC, so formatting it in a time zone further
// east would give February 1. The other rows cover a platform without a name of its own, a text
// that is no date, and a missing date.
it.each([
  [
    'darwin',
    '2025-01-31T23:30:00Z',
    'Qelvo macOS Support | Has provider: Yes | Active provider expiry: 2025-01-31',
  ],
  ['freebsd', 'soon', 'Qelvo Linux Support | Has provider: Yes | Active provider expiry: N/A'],
  ['win32', null, 'Qelvo Windows Support | Has provider: Yes | Active provider expiry: N/A'],
])('tells support about %s until %s', (platform, activeProviderExpirationDate, subject) =>
  expect(buildDesktopSupportSubject({ platform, hasProvider: true, activeProviderExpirationDate })).toBe(
    subject,
  ),
);
