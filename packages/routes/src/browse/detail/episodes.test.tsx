// @vitest-environment happy-dom
import { buildRemoteSeriesId, buildXtreamSeriesInfoUrl, XtreamBrowseError } from '@qelvo/catalog';
import { type Asset, cloneSeriesIntoPlaylist } from '@qelvo/library';
import { createAsset, createSeries } from '@qelvo/library/testing';
import { onAppEvent } from '@qelvo/shell';
import { act, clickButton, fireEvent, press, screen } from '@qelvo/shell/testing';
import { afterEach, beforeEach, expect, onTestFinished, test, vi } from 'vitest';
import { createTestBrowse } from '../testing/createTestBrowse';
import { loadSeriesEpisodes } from './loadEpisodes';
import { VodDetailPage } from './VodDetailPage';

// Loading ahead waits for the focus to rest, so the tests move the clock themselves instead of
// really waiting.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const [a, b] = [createSeries({ id: 'a', sort: 1 }), createSeries({ id: 'b', sort: 2 })];

/** Two episodes in the first season, one in the second. */
const episodesOf = (seriesId: string) =>
  [1, 2, 3].map((number) =>
    createAsset({
      id: `${seriesId}${number}`,
      name: `${seriesId} E${number}`,
      xtreamId: number,
      sort: number,
      season: number < 3 ? 1 : 2,
      type: 'serie',
      seriesId,
    }),
  );

/**
 * Reads the names in document order, so a comparison checks both which episodes are listed and
 * their order.
 */
const listCards = () =>
  [...document.querySelectorAll('.app-shell__episode-name')].map((card) => card.textContent);

/**
 * Opens a route in a browse with three series, a provider that can be steered through `ask`, and a
 * record of the messages shown. Unless a test replaces its answer, `ask` gives every series its
 * own three episodes at once.
 */
async function setUp(route: string) {
  const ask = vi.fn(async (seriesId: string): Promise<Asset[]> => episodesOf(seriesId));
  const screenParts = await createTestBrowse({
    route,
    items: [a, b, createSeries({ id: 'c', sort: 3 })],
    remote: { listEpisodesBySeries: (_, series) => ask(series.id ?? '') },
  });
  const toasts: string[] = [];
  // `onAppEvent` returns the function that removes the listener, so no test hears the messages of
  // another.
  onTestFinished(onAppEvent('qelvo:toast', (toast) => toasts.push(toast?.message ?? '')));
  screenParts.draw(<VodDetailPage />);
  // Activates the item as a person would, then waits for the resulting loads to settle.
  async function open(id: string) {
    await act(() => screenParts.browse.flow.activateItem(id));
    await screenParts.settle();
  }
  return { ...screenParts, ask, toasts, open };
}

test('while another series loads, nothing of the one before is listed or played, and Play waits', async () => {
  const { back, shell, ask, open, settle, toasts } = await setUp('series/list/a');
  expect(listCards()).toEqual(['a E1', 'a E2']);

  // Replaced as soon as the promise below is made, so that the test decides when the provider
  // answers.
  let answer = () => {};
  ask.mockReturnValue(
    new Promise((resolve) => {
      answer = () => resolve(episodesOf('b'));
    }),
  );
  act(back);
  await open('b');
  expect(listCards()).toEqual([]);
  screen.getByText('Loading episodes…');
  // Pressed while the episodes of `b` are still on their way. Nothing may start yet, neither an
  // episode of `a` nor an error message; once the answer is there, playback starts without a
  // second press, and only once.
  await clickButton('Start Watching');
  expect(shell.onPlayReference).not.toHaveBeenCalled();

  answer();
  await settle();
  await settle();
  expect(shell.onPlayReference).toHaveBeenCalledOnce();
  expect(toasts).toEqual([]);
});

test('rows that the focus only passes ask the provider nothing', async () => {
  const { browse, ask } = await setUp('series/list');
  // Lets the load for the row focused at the start run first. Its call is then cleared, so that
  // only the calls caused by the loop are counted.
  await vi.advanceTimersByTimeAsync(200);
  ask.mockClear();
  // `b` keeps the focus for 50 ms, too short for a load. `c` keeps it for 50 + 200 = 250 ms and is
  // the only one asked for. The index is `row + 1` because `a` is the first row.
  for (const [row, id] of ['b', 'c'].entries()) {
    browse.flow.handleItemFocus(id, row + 1);
    await vi.advanceTimersByTimeAsync(50);
  }
  await vi.advanceTimersByTimeAsync(200);
  expect(ask.mock.calls).toEqual([['c']]);
});

test('the saved position belongs to the episode that was left, and to no other', async () => {
  const { browse, shell, setInput, settle } = await setUp('series/list/a');
  // `remoteId` 2 is the `xtreamId` of the second episode, and 600 of 2400 seconds gives its bar a
  // width of 25%.
  const left = { remoteId: 2, playbackPosition: 600, playbackDuration: 2400 };
  await browse.services.userState.addHistory({ ...browse.flow.buildReference(a), ...left });
  // The history was written behind the page's back; the new revision makes it read the history
  // again.
  act(() => setInput({ userStateRevision: 1 }));
  await settle();

  const progressOf = (name: RegExp) =>
    screen.getByRole('button', { name }).querySelector<HTMLElement>('.tv-progress span')?.style.width;
  expect([progressOf(/a E1/), progressOf(/a E2/)]).toEqual([undefined, '25%']);

  // The first card must start without a position, although the series has a saved one. The second
  // card and the main button both resume at 600.
  for (const name of [/a E1/, /a E2/, 'Continue Watching S1 E2']) await clickButton(name);
  const played = shell.onPlayReference.mock.calls.map(([{ id, playbackPosition }]) => [id, playbackPosition]);
  expect(played).toEqual([
    ['a1', null],
    ['a2', 600],
    ['a2', 600],
  ]);
});

test('without its episodes a series offers nothing to go on with', async () => {
  const { browse, ask, setInput, open } = await setUp('series/list');
  const left = { remoteId: 2, playbackPosition: 600, playbackDuration: 2400 };
  await browse.services.userState.addHistory({ ...browse.flow.buildReference(b), ...left });
  act(() => setInput({ userStateRevision: 1 }));
  // This promise never settles, so the page stays in the loading state. The history has a
  // position, but its episode can't be found yet, so the button must not promise to continue.
  ask.mockReturnValue(new Promise(() => {}));
  await open('b');
  screen.getByRole('button', { name: 'Start Watching' });
});

// Specials are season 0. The special comes first in both answers, yet `b` starts with `b1`; only
// `c`, which has nothing else, starts with the special.
test('a series with specials starts with its first season, and one with nothing else with a special', async () => {
  const { shell, ask, open } = await setUp('series/list');
  const special = createAsset({ id: 'special', name: 'Christmas', type: 'serie', seriesId: 'b', season: 0 });
  for (const [id, others] of Object.entries({ b: episodesOf('b'), c: [] })) {
    ask.mockResolvedValue([special, ...others]);
    await open(id);
    await clickButton('Start Watching');
  }
  expect(shell.onPlayReference.mock.calls.map(([{ id }]) => id)).toEqual(['b1', 'special']);
  expect(listCards()).toEqual(['Christmas']);
});

// With nothing focused, Down picks the first action. After Right, Down moves one band at a time:
// from the actions to the season, then to the first card. On the way back, Up enters the actions
// at the first one, not at My List, and a last Up finds no band above and stays.
test('Down leads from the actions past the season to the episodes, and Up back to the top', async () => {
  await setUp('series/list/a');
  const stops = [];
  for (const key of ['Down', 'Right', 'Down', 'Down', 'Up', 'Up', 'Up']) {
    await press(`Arrow${key}`);
    const stop = document.activeElement;
    // The cards are told apart by the episode name inside them, since they have no label of their
    // own.
    stops.push(
      stop?.getAttribute('aria-label') ?? stop?.querySelector('.app-shell__episode-name')?.textContent,
    );
  }
  expect(stops.join()).toBe('Start Watching,My List,Season,a E1,Season,Start Watching,Start Watching');
});

// The route's season is known before the episodes are, so it is applied once they have loaded.
// Season 2 holds only `a3`, which therefore also becomes the selected episode.
test('a season is chosen on the page, or by a route that comes before the episodes', async () => {
  const { browse, back, open } = await setUp('series/list/a/episodes/season/2');
  expect(listCards()).toEqual(['a E3']);
  expect(browse.place.state.get().selectedEpisodeId).toBe('a3');
  fireEvent.change(screen.getByLabelText('Season'), { target: { value: '1' } });
  expect(listCards()).toEqual(['a E1', 'a E2']);

  // `b` has a season 2 as well, so listing its first season proves that the choice made for `a`
  // wasn't carried over.
  fireEvent.change(screen.getByLabelText('Season'), { target: { value: '2' } });
  act(back);
  await open('b');
  expect(listCards()).toEqual(['b E1', 'b E2']);
});

test('a failure is told once the page asks, and a failed refresh keeps the episodes', async () => {
  vi.spyOn(console, 'warn').mockReturnValue();
  const { browse, ask, toasts, open, settle } = await setUp('series/list');
  const offline = new XtreamBrowseError('network', 'offline');
  // Only the next request fails; later ones get the normal answer again.
  ask.mockRejectedValueOnce(offline);
  browse.flow.handleItemFocus('b', 1);
  await vi.advanceTimersByTimeAsync(200);
  // The load ahead has failed, but the person hasn't opened the page, so there is no message.
  expect(browse.episodes.state.get().status).toBe('failed');
  expect(toasts).toEqual([]);

  // Opening the page after a failure counts as a new attempt. Without that, the key of the load
  // would be unchanged and the failed state would stay.
  await open('b');
  expect(listCards()).toEqual(['b E1', 'b E2']);

  // This failure is shown, because the page is open. The episodes survive it, since a failed load
  // changes only the status.
  ask.mockRejectedValueOnce(offline);
  await clickButton('Refresh');
  await settle();
  expect(toasts).toEqual(['Could not reach the provider server.']);
  expect(listCards()).toEqual(['b E1', 'b E2']);
});

test('a series that only the history remembers is asked for by its own number', async () => {
  const listEpisodesBySeries = vi.fn(async () => []);
  const { browse, goto, settle } = await createTestBrowse({
    route: 'series',
    remote: { listEpisodesBySeries },
  });
  // The series' own number, 42, is part of its id. The 9001 in the history is the number of the
  // episode that was left, and asking with it would fetch the wrong series.
  const gone = createSeries({ id: buildRemoteSeriesId('p1', 42) });
  await browse.services.userState.addHistory({ ...browse.flow.buildReference(gone), remoteId: 9001 });
  goto(`series-detail/${gone.id}`);
  await settle();
  expect(listEpisodesBySeries).toHaveBeenCalledWith(
    expect.anything(),
    expect.objectContaining({ xtreamId: 42 }),
  );
});

test('a series whose provider was deleted gets no episodes from another provider', async () => {
  const { browse, ask } = await setUp('series/list');
  const series = createSeries({ id: buildRemoteSeriesId('deleted', 42), providerId: 'deleted' });
  ask.mockClear();
  // The active provider is offered as a fallback on purpose. It could have a different series
  // under the number 42, so it must not be asked.
  const fallbackProviderIds = [browse.playlists.state.get().provider?.id];
  expect(
    await loadSeriesEpisodes(browse.services, { series, fallbackProviderIds, isRefresh: false }),
  ).toEqual([]);
  expect(ask).not.toHaveBeenCalled();
});

// `xtreamId` is 42 in all three cases; what differs is the number in the stored URL. With 42 there
// too, the URL matches the active provider and brings three episodes, even if the source provider
// is deleted or unknown. With 7 it doesn't match, so nothing is asked.
test.each([
  ['of a panel that was added again', 'deleted', 42, 3],
  ['that a backup has brought without its panel', null, 42, 3],
  ["of an account that isn't here", null, 7, 0],
])('a favourite series %s is asked for only at its own URL', async (_, providerId, urlNumber, count) => {
  const { browse, ask } = await setUp('series/list');
  const { provider } = browse.playlists.state.get();
  if (!provider) throw new Error('No provider is active.');
  const series = createSeries({
    id: 'copy',
    xtreamId: 42,
    description: buildXtreamSeriesInfoUrl(provider, urlNumber),
    providerId: null,
    sourceProviderId: providerId,
    sourceSeriesId: providerId && buildRemoteSeriesId(providerId, 42),
  });
  ask.mockClear();
  const request = { series, fallbackProviderIds: [provider.id], isRefresh: false };
  expect(await loadSeriesEpisodes(browse.services, request)).toHaveLength(count);
  // The number of calls is checked as well, since an empty list alone could also come from a
  // provider that was asked in vain.
  expect(ask).toHaveBeenCalledTimes(count > 0 ? 1 : 0);
});

// `setUp` has opened `a`, so its episodes are loaded before the copy is made.
test('a copy of a series gets episodes of its own, and its source keeps its episodes', async () => {
  const { browse } = await setUp('series/list/a');
  const copy = cloneSeriesIntoPlaylist(a, 'favorites');
  await browse.services.library.series.upsert(copy);
  const episodes = await loadSeriesEpisodes(browse.services, {
    series: copy,
    fallbackProviderIds: [],
    isRefresh: false,
  });

  // The id contains the copy's id, so these rows can't overwrite those of `a`.
  // `playbackSourceAssetId` keeps the link back to the original episode.
  expect(episodes[0]).toMatchObject({
    id: `fav:episode:${copy.id}::a1`,
    seriesId: copy.id,
    playlistId: 'favorites',
    providerId: null,
    playbackSourceAssetId: 'a1',
  });
  const { assets } = browse.services.library;
  // Three rows on each side show that the episodes were copied and not moved.
  expect(await assets.listEpisodesBySeries(copy.id)).toHaveLength(3);
  expect(await assets.listEpisodesBySeries('a')).toHaveLength(3);
});
