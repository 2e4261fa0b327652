// @vitest-environment happy-dom
import { beforeEach, expect, it, vi } from 'vitest';
import type { AppRoute } from '../contracts';
import { createNavigator } from './navigator';

const onNavigate = vi.fn<(route: AppRoute) => void>();

/** Changes the location hash without the navigator, as a step back in the window's history does. */
function changeHash(hash: string) {
  // `replaceState` changes the address without firing `hashchange`, so the event the navigator
  // listens for is sent by hand.
  window.history.replaceState(null, '', hash || '#');
  window.dispatchEvent(new Event('hashchange'));
}

/**
 * The hash must be set first, because the navigator reads it when it is created. Tests call `stop`
 * so that this navigator doesn't answer the hash changes of the next test.
 */
function open(hash: string) {
  changeHash(hash);
  const navigator = createNavigator({ onNavigate });
  return { navigator, stop: navigator.start(), state: navigator.state };
}

beforeEach(() => onNavigate.mockClear());

// All three hashes parse to "home", which the History screen shows. The address is then corrected
// with `replaceState`, so the number of history entries stays the same.
it.each(['', '#/home', '#/nowhere'])('shows History for "%s" without a step in the history', (hash) => {
  const entries = window.history.length;
  const { state, stop } = open(hash);
  expect(state.get().screen).toBe('history');
  expect(window.location.hash).toBe('#/history');
  expect(window.history.length).toBe(entries);
  stop();
});

it('opens a film from its route, and folds its page into Movies at once', () => {
  const { navigator, state, stop } = open('#/movie-detail/A/playlist/P');
  expect(state.get()).toMatchObject({ screen: 'movies', route: { assetId: 'A', playlistId: 'P' } });
  navigator.navigateTo({ type: 'movie-detail', assetId: 'A', playlistId: 'P' });
  expect(state.get().screen).toBe('movies');
  stop();
});

it('keeps the query for the way back to Search, and forgets it elsewhere', () => {
  const { navigator, state, stop } = open('#/history');
  // Outside Search the query is only stored in the state. `navigateTo('search')` names no query,
  // so it takes this "a"; the next change, made on the Search screen, also rewrites the hash.
  navigator.setSearchQuery('a');
  navigator.navigateTo('search');
  navigator.setSearchQuery('abc');
  expect(window.location.hash).toBe('#/search/abc');
  navigator.navigateTo({ type: 'live', isPlayer: true, assetId: 'A', source: 'search' });
  changeHash('#/search/abc');
  expect(state.get().searchQuery).toBe('abc');
  navigator.navigateTo('live');
  expect(state.get().searchQuery).toBe('');
  stop();
});

it('ends with a route what belongs to it', () => {
  const { navigator, state, stop } = open('#/movies/P');
  navigator.update({ openedPlaylistId: 'P', isFullEpgMode: true, listSearch: 'x' });
  // The trailer lies over the same playlist, so the opened playlist must stay. The move to Series
  // then has to clear all four fields.
  changeHash('#/movies/P/A/trailer/xyz');
  expect(state.get()).toMatchObject({ trailerHash: '#/movies/P/A/trailer/xyz', openedPlaylistId: 'P' });
  changeHash('#/series');
  expect(state.get()).toMatchObject({
    trailerHash: null,
    openedPlaylistId: null,
    isFullEpgMode: false,
    listSearch: '',
  });
  stop();
});

it('keeps the search in a list for the way back from a title, and ends it with the list', () => {
  const { navigator, state, stop } = open('#/movies');
  // Each pass types the path as search text unless a text is still there, then moves to that path
  // and notes what is left. The text typed in P survives the title A and the return to P, and ends
  // at the plain Movies route.
  const texts = ['movies/P', 'movies/P/A', 'movies/P', 'movies'].map((path) => {
    navigator.update({ listSearch: state.get().listSearch || path });
    changeHash(`#/${path}`);
    return state.get().listSearch;
  });
  expect(texts).toEqual(['', 'movies/P/A', 'movies/P/A', '']);
  stop();
});

it('leaves a page that stands by itself as it is beneath its trailer', () => {
  const { navigator, stop } = open('#/movie-detail/A');
  // Kept for comparison: the trailer's hash names another route, but `route` must still be that of
  // the film's own page.
  const { route } = navigator.state.get();
  changeHash('#/movies/P/A/trailer/xyz');
  expect(navigator.state.get()).toMatchObject({ trailerHash: '#/movies/P/A/trailer/xyz', route });
  stop();
});

it('replaces a route that leads nowhere, ends the search there, and adds no step to the history', () => {
  const { navigator, state, stop } = open('#/live/gone');
  navigator.update({ listSearch: 'x' });
  // Counted just before the correction, so that a step added by `correctRoute` would show.
  const entries = window.history.length;
  navigator.correctRoute({ type: 'live' });
  expect([window.location.hash, state.get().route]).toEqual(['#/live', { type: 'live' }]);
  expect([state.get().listSearch, window.history.length]).toEqual(['', entries]);
  stop();
});

it('tells only of the routes that were asked for', () => {
  const { navigator, stop } = open('#/series');
  // A changed hash goes through `followHash`, which updates the state but doesn't call
  // `onNavigate`.
  changeHash('#/series/P');
  expect(onNavigate).not.toHaveBeenCalled();
  navigator.navigateTo({ type: 'series', playlistId: 'Q' });
  expect(onNavigate).toHaveBeenCalledWith({ type: 'series', playlistId: 'Q' });
  stop();
});
