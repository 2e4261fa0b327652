import { describe, expect, it } from 'vitest';
import type { BackupDocument } from '../document/format';
import { importIosBackupToSnapshot } from './snapshot';

const restore = (lists: Partial<BackupDocument>) =>
  importIosBackupToSnapshot({
    appVersion: '1',
    createdAt: 'then',
    version: 1,
    providers: [],
    favoritePlaylists: [],
    favoriteAssets: [],
    favoriteSeries: [],
    favoriteEpisodes: [],
    ...lists,
  });

const providers = [
  { id: 'A', xtreamUrl: 'http://tv:80', login: 'ann', password: 'one', selected_format: 'm3u8' },
  { id: 'B', xtreamUrl: 'http://tv:80/', login: 'bo', password: 'p@ss/2' },
  { id: 'C', xtreamUrl: 'http://other', login: 'ann', password: 'one' },
];
const infoUrl = (account: string, base = 'http://tv:80') =>
  `${base}/player_api.php?${account}&action=get_series_info&series_id=42`;

describe('providers', () => {
  it.each([
    [
      { isXtream: 'false', url: 'http:\\/\\/tv\\/a.m3u' },
      { isXtream: false, url: 'http://tv/a.m3u', xtreamUrl: '' },
    ],
    [{ xtreamUrl: 'http://tv' }, { isXtream: true, xtreamUrl: 'http://tv/', allowedFormats: ['ts', 'm3u8'] }],
    [
      { allowed_formats: ',', expiration_date: 17 },
      { selectedFormat: null, expirationDate: '17' },
    ],
  ])('reads %o', (entry, provider) => {
    expect(restore({ providers: [entry] }).providers).toMatchObject([provider]);
  });

  it.each([
    [
      [{ isActiv: 'no', isActive: true }, {}, {}],
      [false, true, false],
    ],
    [
      [{ is_active: 0 }, { isActiv: false }],
      [true, false],
    ],
  ])('leaves one of %j active', (entries, flags) => {
    expect(restore({ providers: entries }).providers.map(({ isActive }) => isActive)).toEqual(flags);
  });
});

it.each([
  ['http://tv:80/live/ann/one/7', 0, 'http://tv:80/live/ann/one/7.ts', 'A'],
  ['http://tv:80/movie/ann/one/7', 1, null, 'A'],
  ['http://tv:80/movie/ann/one/7.', 1, 'http://tv:80/movie/ann/one/7.m3u8', 'A'],
  ['http://tv:80/live/bo/p@ss%2F2/7.ts', 0, null, 'B'],
  ['http://moved/series/bo/p%40ss%2F2/7.mkv', 2, null, 'B'],
  ['http://other/live/ann/one/7.ts', 0, null, 'C'],
  ['HTTP://TV:80/play?next=/7', 0, null, 'A'],
  ['http://tv:8080/udp/239.0.0.1:5000', 0, null, null],
  ['http://tv:8080/stream/channelid/1234', 0, null, null],
])('%s of type %i becomes %s and belongs to %s', (url, type, repaired, providerId) => {
  const { assets } = restore({ providers, favoriteAssets: [{ url, type }] });
  expect(assets).toMatchObject([{ url: repaired ?? url, providerId }]);
});

it.each([
  [{ id: 'list', providerID: 'C' }, 'AAB', 'C'],
  [{ id: 'B', providerID: 'nobody' }, 'AAB', 'B'],
  [{ id: 'list' }, 'BBAA', 'A'],
  [{ id: 'list' }, 'ABB', 'B'],
  [{ id: 'list' }, '', null],
])('the playlist %o with channels of %s belongs to %s', (playlist, owners, providerId) => {
  const favoriteAssets = [...owners].map((owner) => ({
    playlistID: playlist.id,
    url: `http://tv:80/${owner === 'A' ? 'ann/one' : 'bo/p@ss/2'}/1.ts`,
  }));
  const { playlists } = restore({ providers, favoritePlaylists: [playlist], favoriteAssets });
  expect(playlists).toMatchObject([{ providerId, isFavorite: true }]);
});

it("gives each series its own panel's source, whoever the others in its playlist belong to", () => {
  const { series } = restore({
    providers,
    favoritePlaylists: [{ id: 'list', providerID: 'A' }],
    favoriteSeries: [
      { desc: infoUrl('username=bo&password=p%40ss%2F2') },
      { desc: infoUrl('username=x&password=y', 'http://deleted') },
      { desc: infoUrl('username=ann&password=one', 'http://deleted') },
      { desc: 'A story', xtream_id: '7' },
      { id: 'm3u:D:serie:series:5' },
    ].map((entry) => ({ ...entry, playlistID: 'list' })),
  });
  expect(series.map(({ sourceSeriesId }) => sourceSeriesId)).toEqual([
    'xtream:B:serie:series:42',
    null,
    null,
    'xtream:A:serie:series:7',
    'm3u:D:serie:series:5',
  ]);
});

it('gives defaults for entries and values of the wrong kind, and fails on a null entry', () => {
  const odd = [5, [], { id: 'null', name: { toString: 1 }, url: [], sort: {}, type: 'x', iconurl: null }];
  const snapshot = restore({
    providers: odd,
    favoritePlaylists: odd,
    favoriteAssets: odd,
    favoriteSeries: odd,
  });
  expect(snapshot.providers[1]).toMatchObject({ id: 'provider:imported:2', name: '', isXtream: false });
  expect(snapshot.assets[2]).toMatchObject({
    id: 'asset:imported:3',
    name: '',
    url: '',
    sort: 3,
    type: 'live',
  });
  expect(() => restore({ favoriteSeries: [{}, null] })).toThrow('empty series entry');
});
