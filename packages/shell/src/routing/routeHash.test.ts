/*
 * Checks that location hashes are read, written and followed back correctly. The first table fixes
 * the route that each hash gives, including malformed ones. The second sends paths through the
 * parser and the builder and expects the same text again. The third takes the parent of each route
 * and compares it in its written form.
 */
import { describe, expect, it } from 'vitest';
import type { AppRoute } from '../contracts';
import { buildHashFromRoute, parseRouteFromHash } from './routeHash';
import { resolveParentRoute } from './routeRules';

describe('parseRouteFromHash', () => {
  // Season 0 stays in the parsed route, because `createRoute` drops null, undefined, empty text
  // and false, but not 0. The "100%" row has a broken encoding, so its text is kept undecoded.
  const cases: [hash: string, route: AppRoute][] = [
    ['', { type: 'home' }],
    ['#/  ', { type: 'home' }],
    ['#/nowhere', { type: 'home' }],
    ['#/HISTORY/extra', { type: 'history' }],
    ['#/live-player/A/source/history', { type: 'live', isPlayer: true, assetId: 'A', source: 'history' }],
    ['#/live/P/player', { type: 'live', playlistId: 'P', isPlayer: true }],
    ['#/live/P/source/favorites', { type: 'live', playlistId: 'P', source: 'favorites' }],
    ['#/live/P/A/epgview', { type: 'live', playlistId: 'P', assetId: 'A', isEpgView: true }],
    ['#/movies/P/A/trailer', { type: 'movies', playlistId: 'P', assetId: 'A', isTrailer: true }],
    [
      '#/series/P/S/episodes/season/0',
      { type: 'series', playlistId: 'P', assetId: 'S', isEpisodes: true, seasonNumber: 0 },
    ],
    ['#/search/a%2Fb%20c', { type: 'search', query: 'a/b c' }],
    ['#/search/100%', { type: 'search', query: '100%' }],
    ['#/settings/Drive', { type: 'settings' }],
  ];
  it.each(cases)('%s', (hash, route) => {
    expect(parseRouteFromHash(hash)).toEqual(route);
  });
});

// In `movies//A/trailer/xyz` the playlist is empty. The parser drops it, and the builder writes
// the empty segment again because the route is a trailer.
it.each([
  'live-player/A/source/history',
  'live/P/A/player/source/search',
  'live/P/epgview',
  'movies/P/A/trailer/xyz/source/favorites',
  'movies//A/trailer/xyz/source/search',
  'series/P/S/episodes/season/2',
  'movie-detail/A/playlist/P/source/history',
  'search/a%2Fb%20c',
  'providers/source/settings',
  'settings/drive',
])('%s survives reading and writing', (path) => {
  expect(buildHashFromRoute(parseRouteFromHash(`#/${path}`))).toBe(path);
});

// Each row is a chain of Back presses: every route is the parent of the route before it.
it.each([
  ['live-player/A', 'live', 'home'],
  ['live-player/A/source/history', 'history', 'home'],
  ['live/P/A/player', 'live/P/A', 'live'],
  [
    'movies/P/A/player/source/favorites',
    'movies/P/A/source/favorites',
    'movies/P/source/favorites',
    'favorites',
  ],
  ['series/P/S/episodes/source/search', 'series/P/S/source/search', 'series/P/source/search', 'search'],
  ['movie-detail/A/playlist/P/source/history', 'history', 'home'],
  ['series/P/S/player', 'series/P/S', 'series/P', 'series', 'home'],
  ['movie-detail/A/playlist/P/source/favorites', 'favorites', 'home'],
  ['series-detail/S/playlist/P', 'series/P', 'series', 'home'],
  ['settings/drive', 'settings', 'home'],
  ['providers/source/settings', 'settings', 'home'],
])('Back from %s', (...paths) => {
  // For the paths a, b and c, this computes the parents of a and b and expects b and c. The last
  // path is only a result; its own parent isn't checked.
  const parents = paths
    .slice(0, -1)
    .map((path) => buildHashFromRoute(resolveParentRoute(parseRouteFromHash(path))));
  expect(parents).toEqual(paths.slice(1));
});
