/*
 * Checks how catalogue records become references, how those references get their position from the
 * history, and which labels and error messages follow from them. The fixtures at the top are
 * shared by the tests: one film, one series and two of its episodes. History entries are made by
 * copying a reference and overriding a few fields, so that a case differs from a perfect match
 * only in what it is about.
 */
import { M3uBrowseError, XtreamBrowseError } from '@qelvo/catalog';
import { createTranslator } from '@qelvo/i18n';
import type { SavedReference } from '@qelvo/library';
import { createAsset, createGuideEntry, createSeries } from '@qelvo/library/testing';
import { describe, expect, test } from 'vitest';
import { buildCatchupReference, buildRemoteReference } from './builders';
import { mergeReferenceWithBestSavedHistory, resolveSeriesResumableEpisode } from './history';
import { getBrowseErrorMessageKey, resolvePlaybackActionLabel } from './labels';

const origin = { providerId: 'p1', playlist: { id: 'list', name: 'Drama' } };
/**
 * The fraction is deliberate: `remoteId` is rounded down, so 12.7 has to arrive as 12.
 */
const film = createAsset({ id: 'film', type: 'movie', xtreamId: 12.7 });
const series = createSeries({ id: 'show', name: 'The Show', xtreamId: 7 });
const third = createAsset({ id: 'e3', name: 'S02E03', season: 2, xtreamId: 33 });
const fourth = createAsset({ id: 'e4', name: 'S02E04', season: 2, xtreamId: 44 });

const filmReference = buildRemoteReference({ ...origin, routeType: 'movie', item: film });
const seriesReference = buildRemoteReference({ ...origin, routeType: 'serie', item: series });
/**
 * Passes both the series and the episode. The id, title and address then come from the episode,
 * while the series supplies the subtitle.
 */
const referenceOf = (episode: typeof third) =>
  buildRemoteReference({ ...origin, routeType: 'serie', item: series, episode });

test('a film, a series and an episode become references of their kinds', () => {
  expect(filmReference).toMatchObject({
    kind: 'asset',
    remoteId: 12,
    subtitle: 'Drama',
    playbackUrl: film.url,
  });
  expect(seriesReference).toMatchObject({ kind: 'series', seriesId: 'show', playbackUrl: null });
  expect(referenceOf(third)).toMatchObject({
    kind: 'episode',
    id: 'e3',
    seriesId: 'show',
    subtitle: 'The Show',
    playbackUrl: third.url,
  });
});

test('only a channel with an archive has references of past programmes', () => {
  // The programme ended in 2020, so it is in the past whenever the test runs, and only
  // `hasCatchup` decides between a reference and null.
  const guide = createGuideEntry({ id: 'news', startAt: '2020-01-01T10:00Z', stopAt: '2020-01-01T11:00Z' });
  const build = (hasCatchup: boolean) =>
    buildCatchupReference({ ...origin, asset: createAsset({ id: '5', hasCatchup }), guide });
  expect(build(true)).toMatchObject({ id: '5::catchup::news', routeType: 'live', title: '5 - news' });
  expect(build(false)).toBeNull();
});

describe('the saved position', () => {
  const [older, newer] = ['2026-01-01T00:00:00Z', '2026-02-01T00:00:00Z'];

  test.each<[string, Partial<SavedReference>[], number | null]>([
    ['is in whole seconds', [{ playbackPosition: 93.9 }], 93],
    ["isn't another provider's", [{ providerId: 'p2', playbackPosition: 10 }], null],
    [
      'comes from another playlist, where the film was watched last',
      [
        { updatedAt: older, playbackPosition: 10 },
        { updatedAt: newer, playbackPosition: 83, playlistId: 'other' },
      ],
      83,
    ],
    [
      'is forgotten when the film was then watched to its end in another playlist',
      [
        { updatedAt: newer, playlistId: 'other' },
        { updatedAt: older, playbackPosition: 10 },
      ],
      null,
    ],
    [
      'is the newest of several',
      [
        { updatedAt: '', playbackPosition: 1 },
        { updatedAt: older, playbackPosition: 2 },
        { updatedAt: newer, playbackPosition: 3 },
      ],
      3,
    ],
  ])('%s', (_name, entries, position) => {
    // Each entry begins as a copy of the film's own reference, so id, kind and provider match
    // unless the row changes them. A row without a position stands for a film that was watched to
    // its end, because the copied position is null.
    const history = entries.map((entry) => ({ ...filmReference, ...entry }));
    expect(mergeReferenceWithBestSavedHistory(filmReference, history).playbackPosition).toBe(position);
  });

  test('of a film is the same in all its categories', () => {
    // The two ids differ only in the ending ":5", which marks the same title in another category.
    // The merged reference must keep its own id and playlist, and take over just the progress and
    // the time.
    const begun = { ...filmReference, id: 'xtream:p1:movie:asset:12', playbackPosition: 10 };
    const reference = { ...filmReference, id: `${begun.id}:5`, playlistId: 'other' };
    expect(mergeReferenceWithBestSavedHistory(reference, [begun])).toEqual({
      ...reference,
      playbackPosition: 10,
      updatedAt: begun.updatedAt,
    });
  });

  // A series entry names the episode played last by its `remoteId`, here 33, the number of the
  // third episode.
  const history = [{ ...seriesReference, remoteId: third.xtreamId, playbackPosition: 600 }];

  test('of a series counts for the episode that was left, and for none of the others', () => {
    // No entry has the id of either episode, so the lookup falls back to the series entry. Its 33
    // equals the third episode's number and gives 600; the fourth has 44 and gets nothing.
    expect(mergeReferenceWithBestSavedHistory(referenceOf(third), history).playbackPosition).toBe(600);
    expect(mergeReferenceWithBestSavedHistory(referenceOf(fourth), history).playbackPosition).toBeNull();
  });

  test('of a series comes from the list in which it was watched last', () => {
    const id = 'xtream:p1:serie:series:7';
    const begun = { ...seriesReference, id: `${id}:1`, remoteId: third.xtreamId, playbackPosition: 600 };
    // Builds a history with two entries for one series: the older says the third episode stopped
    // at 600, the newer, from another list, says `seen` stopped at 5000.
    const resume = (episode: typeof third, seen: typeof third) => {
      const later = { ...begun, id: `${id}:2`, remoteId: seen.xtreamId, playbackPosition: 5000 };
      const entries = [
        { ...later, playlistId: 'other', updatedAt: newer },
        { ...begun, updatedAt: older },
      ];
      // The episode names the series by its id in the first list, yet the newer entry from the
      // second list has to match too.
      const reference = { ...referenceOf(episode), seriesId: begun.id };
      return mergeReferenceWithBestSavedHistory(reference, entries).playbackPosition;
    };
    // In the middle case the newest entry names the fourth episode. The third gets null and not
    // its older 600, because the newest series entry is picked before the episode numbers are
    // compared.
    expect([resume(third, third), resume(third, fourth), resume(fourth, fourth)]).toEqual([5000, null, 5000]);
  });

  test('names the episode to resume, before the current one of the series', () => {
    const input = { series: { ...series, currentEpisodeId: 'e4' }, episodes: [third, fourth] };
    // The saved 33 wins over `currentEpisodeId`, which points to e4.
    expect(resolveSeriesResumableEpisode({ ...input, history })).toBe(third);
    // With the third episode gone from the list, 33 matches nothing, and the series' current
    // episode is the next choice.
    expect(resolveSeriesResumableEpisode({ ...input, history, episodes: [fourth] })).toBe(fourth);
    expect(resolveSeriesResumableEpisode({ ...input, series, history: [] })).toBeNull();
  });

  test.each([
    ['movie', 0, 'Start Watching'],
    ['movie', 60, 'Continue Watching'],
    ['serie', 60, 'Continue Watching S2 E3'],
  ] as const)('labels the play action: %s at %d', (routeType, playbackPosition, label) => {
    // The reference is a film's even in the "serie" row, since the label depends on `routeType`
    // and the position alone. The film at 60 also receives an episode, but must not show its
    // number.
    const reference = { ...filmReference, playbackPosition };
    const t = createTranslator('en');
    expect(resolvePlaybackActionLabel({ reference, routeType, resumableEpisode: third, t })).toBe(label);
  });
});

// The error code alone doesn't settle the message: a `bad_response` with status 502 is told as a
// network failure, but one with `isLoginRefused` as a refused login. The last two rows have no
// message of their own and get the general one.
test.each([
  [new XtreamBrowseError('network', ''), 'tv.provider.form.error.network'],
  [new XtreamBrowseError('bad_response', '', { status: 502 }), 'tv.provider.form.error.network'],
  [
    new XtreamBrowseError('bad_response', '', { isLoginRefused: true }),
    'tv.provider.form.error.loginRefused',
  ],
  [new M3uBrowseError('not_m3u_playlist', ''), 'tv.provider.form.error.notM3uPlaylist'],
  [new DOMException('', 'QuotaExceededError'), 'desktop.download.error.disk-full'],
  [new XtreamBrowseError('invalid_request', ''), 'tv.shell.route.loadFailed'],
  [undefined, 'tv.shell.route.loadFailed'],
])('the failure %s is told as %s', (error, key) => {
  expect(getBrowseErrorMessageKey(error)).toBe(key);
});
