// @vitest-environment happy-dom
import { createTmdbNoMatchPayload, type TmdbPayload } from '@qelvo/catalog';
import { createAsset, createPlaylist, createSeries } from '@qelvo/library/testing';
import { clickButton, press, render, screen } from '@qelvo/shell/testing';
import { expect, test } from 'vitest';
import { BrowseModalsHost } from '../edit/BrowseModalsHost';
import { createTestBrowse } from '../testing/createTestBrowse';
import { toCssUrl } from './DetailBackdrop';
import { VodDetailPage } from './VodDetailPage';

/**
 * Chosen so that the chips show the formatting: 112 minutes become `1h 52m`, and of the five
 * genres the blank one is dropped and only the first three names are kept, so `Thriller` is
 * missing.
 */
const match: TmdbPayload = {
  ...createTmdbNoMatchPayload('en'),
  tmdbMatchStatus: 'matched',
  tmdbId: 7,
  tmdbRating: 7.4,
  tmdbOverview: 'A ferry leaves.',
  tmdbGenres: ['Drama', ' ', 'Crime', 'Mystery', 'Thriller'],
  tmdbRuntimeMinutes: 112,
};

/**
 * Opens the page of one film with a fixed TMDB answer; null stands for a film without a match.
 */
async function openFilm(route: string, answer: TmdbPayload | null) {
  const screenParts = await createTestBrowse({
    route,
    items: [createAsset({ id: 'film', type: 'movie' })],
    tmdb: {
      enrichItemFromTmdb: async () => answer,
      // The trailer and the cast are on offer whatever `answer` is. When a test finds neither on
      // the page, the reason is therefore the missing match, not an empty reply.
      fetchTrailerVideoKey: async () => 'trailer-key',
      fetchTopCast: async () => [{ name: 'Ilse Marro', character: 'Captain', profileUrl: null }],
    },
  });
  screenParts.draw(<VodDetailPage />);
  return screenParts;
}

const listChips = () =>
  [...document.querySelectorAll('.app-shell__vod-detail-chip')].map((chip) => chip.textContent);

// The second route names no playlist, yet the trailer's route must still carry `list`, which then
// comes from the film itself.
test.each(['movies/list/film', 'movie-detail/film'])('%s gets its facts, cast and trailer', async (route) => {
  const { shell } = await openFilm(route, match);
  await screen.findByText('Ilse Marro');
  screen.getByText('A ferry leaves.');
  expect(listChips()).toEqual(['7.4', '1h 52m', 'Drama, Crime, Mystery']);

  await clickButton('Trailer');
  expect(shell.onNavigate).toHaveBeenLastCalledWith(
    expect.objectContaining({
      playlistId: 'list',
      assetId: 'film',
      isTrailer: true,
      trailerId: 'trailer-key',
    }),
  );
});

test('a film that nobody knows says what is missing', async () => {
  await openFilm('movies/list/film', null);
  screen.getByText('No overview available.');
  screen.getByText('No cast available.');
  expect(listChips()).toEqual([]);
  expect(screen.queryByRole('button', { name: 'Trailer' })).toBeNull();
});

// With nothing focused, an arrow in any direction leads to the first action. From there ArrowLeft
// gives index -1, which `at` reads as the last enabled action, `my-list`. ArrowDown counts as
// "next" on a film's page, so from the last action it wraps round to `playback`.
test('the arrows go round the actions that do something, but leave a dialog alone', async () => {
  await openFilm('movies/list/film', null);
  const focused = () => document.activeElement?.getAttribute('data-action-id');
  await press('ArrowUp');
  expect(focused()).toBe('playback');
  // The arrow skips the TMDB button, which is disabled because this film has no page there.
  await press('ArrowLeft');
  expect(focused()).toBe('my-list');

  // An element with the overlay class is enough to stand for an open dialog. While it is in the
  // document, the page must leave both keys alone.
  const dialog = render(<div className="app-shell__modal-overlay" />);
  await press('ArrowRight', 'Escape');
  expect(focused()).toBe('my-list');
  dialog.unmount();

  await press('ArrowDown');
  expect(focused()).toBe('playback');
});

test.each([
  ['a film', 'film', 'movie-detail'],
  ['a series', 'show', 'series-detail'],
])(
  '%s that only the history knows goes into a favourite playlist, and has its star then',
  async (_, id, page) => {
    const isSeries = page === 'series-detail';
    const { browse, goto, settle, draw } = await createTestBrowse({
      route: isSeries ? 'series' : 'movies',
    });
    const item = isSeries
      ? createSeries({ id, name: 'Gone' })
      : createAsset({ id, name: 'Gone', type: 'movie' });
    // The history is the only place that knows the item: no playlist holds it, so the page has to
    // rebuild it from this reference.
    await browse.services.userState.addHistory(browse.flow.buildReference(item));
    goto(`${page}/${id}`);
    await settle();
    draw(
      <>
        <VodDetailPage />
        <BrowseModalsHost />
      </>,
    );
    // A function, because the class has to be read again after the clicks.
    const star = () => screen.getByRole('button', { name: 'My List' }).className;
    const before = star();
    // The first click opens the choice of playlists, which is why `BrowseModalsHost` is drawn too.
    // The second picks the favourite playlist of the right kind.
    for (const name of ['My List', isSeries ? 'Series Favorites' : 'Movie Favorites']) {
      await clickButton(name);
      await settle();
    }
    expect([before, star()]).toEqual([
      expect.not.stringContaining('--active'),
      expect.stringContaining('--active'),
    ]);
    const { library } = browse.services;
    const [favorites] = await library.playlists.listFavorites(isSeries ? 'serie' : 'movie');
    const copies = isSeries ? library.series : library.assets;
    // The copy belongs to no provider, so it doesn't depend on one that may be gone.
    expect(await copies.listByPlaylist(favorites?.id ?? '')).toMatchObject([
      { name: 'Gone', providerId: null },
    ]);
  },
);

// The numbers differ by exactly 2 ** 31: the listed film has 2 ** 31 and its copy 0, the listed
// series has 2 ** 31 + 5 and its copy 5. The two must still count as the same title.
test.each([
  ['movie', createAsset({ id: 'film', type: 'movie', xtreamId: 2 ** 31, url: 'http://x/1.mkv' }), 0],
  ['serie', createSeries({ id: 'show', xtreamId: 2 ** 31 + 5, description: 'Drama' }), 5],
] as const)(
  'a %s of an M3U list has its star when the favourite is from a backup',
  async (type, item, xtreamId) => {
    const { browse, settle } = await createTestBrowse({
      route: `${type === 'movie' ? 'movies' : 'series'}/list/${item.id}`,
      items: [item, { ...item, id: 'copy', xtreamId, playlistId: 'mine', providerId: null }],
      playlists: [
        createPlaylist({ id: 'list', type }),
        createPlaylist({ id: 'mine', type, providerId: null, isFavorite: true }),
      ],
    });
    await settle();
    // The star is stored under the id of the listed item, not under `copy`.
    expect(browse.saved.state.get().favoriteId).toBe(item.id);
  },
);

// Each quote becomes `\22 ` and the backslash `\5c `. The space ends the CSS escape; without it,
// the `b` after the second quote would be read as a further hex digit.
test("a picture's address can't break out of the backdrop's style", () => {
  expect(toCssUrl('http://x/a") , url("b\\')).toBe('url("http://x/a\\22 ) , url(\\22 b\\5c ")');
});
