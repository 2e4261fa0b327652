import { desktopManagedM3uHostname } from '@qelvo/bridge/managedM3u';
import { defaultFavoritePlaylists } from '@qelvo/library';
import { createAsset, createPlaylist, createProvider, createSeries } from '@qelvo/library/testing';
import { describe, expect, it } from 'vitest';
import { buildDefaultBackupName, normalizeBackupName } from './backupName';
import { ensureExportUuid } from './exportIds';
import { parseIosBackupFormat, serializeIosBackupFormat } from './format';
import { resolveBackupInt, resolveEpochSeconds } from './values';
import { type BackupContent, createIosBackupFormat } from './writer';

const uuid = (digit: number) => `${String(digit).repeat(8)}-aaaa-4aaa-8aaa-aaaaaaaaaaaa`;
const copiedAt = 1_772_874_300_000;

const write = (content: Partial<BackupContent>) =>
  createIosBackupFormat({
    appVersion: '0.1.0',
    now: new Date('2026-03-07T09:05:00.789Z'),
    providers: [],
    favoritePlaylists: [],
    favoriteAssets: [],
    favoriteSeries: [],
    ...content,
  });

describe('the writer', () => {
  it('keeps to the layout of the iOS edition, byte for byte', () => {
    const [providerId, playlistId] = [uuid(1).toUpperCase(), uuid(2)];
    const document = write({
      providers: [createProvider({ id: providerId, name: 'Nörd', password: 'a&b', xtreamUrl: 'http://p//' })],
      favoritePlaylists: [
        createPlaylist({ id: playlistId, name: 'null', xtreamId: copiedAt, sort: copiedAt }),
      ],
      favoriteAssets: [
        createAsset({
          id: 'abc',
          playlistId,
          url: 'http://p/1.ts',
          xtreamId: -3,
          sort: 0,
          addedAt: copiedAt,
          tmdbId: 2 ** 31,
          playerPosition: 2 ** 31,
        }),
      ],
      favoriteSeries: [
        createSeries({ id: uuid(3), name: 'S', providerId, playlistId: ' gone ', xtreamId: 42, sort: 7 }),
      ],
    });
    const text = serializeIosBackupFormat(document);
    expect(text).toBe(
      [
        '{"appVersion":"0.1.0","createdAt":"2026-03-07T09:05:00Z","version":1,',
        `"providers":[{"id":"${uuid(1)}","name":"Nörd","url":"","login":"user","password":"a&b","xtreamUrl":"http://p",`,
        '"isXtream":true,"isActiv":false,"allowed_formats":"ts","selected_format":"ts","expirationDate":null,"flag":0,"iconurl":""}],',
        `"favoritePlaylists":[{"id":"${playlistId}","xtream_id":0,"name":"","desc":"","iconurl":"","isSystemIcon":false,`,
        '"isProtected":false,"type":0,"sort":1}],',
        '"favoriteAssets":[{"id":"4b3be25f-9a3c-4ebc-9d3c-63759c3c61e2","xtream_id":null,"name":"abc","iconurl":null,',
        `"url":"http://p/1.ts","type":0,"sort":1,"added":1772874300,"season":0,"playlistID":"${playlistId}",`,
        '"isProtected":false,"isDefaultVlc":false,"allowed_formats":"ts","mediaLength":0,"playerPosition":2147483648,',
        '"tmdbID":0,"tmdbRating":0,"tmdbOverView":null,"xmltvChannelID":null}],',
        `"favoriteSeries":[{"id":"${uuid(3)}","xtream_id":42,"name":"S",`,
        '"desc":"http://p/player_api.php?username=user&password=a%26b&action=get_series_info&series_id=42",',
        '"iconurl":null,"playlistID":"gone","isProtected":false,"sort":7,"added":0,"tmdbID":0,"tmdbRating":0,"tmdbOverView":null}],',
        '"favoriteEpisodes":[]}',
      ].join(''),
    );
    expect(parseIosBackupFormat(text)).toEqual(document);
  });

  it('changes only the first group of an id with its position', () => {
    expect(ensureExportUuid('asset', 'abc', 1)).toBe('4a3be0cc-9a3c-4ebc-9d3c-63759c3c61e2');
  });

  it.each([
    [{ id: defaultFavoritePlaylists[0].id, iconUrl: 'live', isSystemIcon: true }, ['', false, false]],
    [{ id: 'own', iconUrl: 'de', isSystemIcon: true }, ['DE', true, true]],
    [{ id: 'own', iconUrl: 'http://p/i.png' }, ['http://p/i.png', false, true]],
  ])('writes icon and lock of the locked playlist %o', (fields, [iconurl, isSystemIcon, isProtected]) => {
    const document = write({ favoritePlaylists: [createPlaylist({ ...fields, isProtected: true })] });
    expect(document.favoritePlaylists).toMatchObject([{ iconurl, isSystemIcon, isProtected }]);
  });

  it('leaves out what needs a file of this computer', () => {
    const url = `https://${desktopManagedM3uHostname}/${uuid(9)}/list.m3u`;
    const document = write({
      providers: [createProvider({ id: 'p1' }), createProvider({ id: 'file', isXtream: false, url })],
      favoritePlaylists: [
        createPlaylist({ id: 'list' }),
        createPlaylist({ id: 'bound', providerId: 'file' }),
      ],
      favoriteAssets: [
        createAsset({ id: 'copy', providerId: null }),
        createAsset({ id: 'own', providerId: 'file' }),
        createAsset({ id: 'inside', playlistId: 'bound' }),
      ],
      favoriteSeries: [createSeries({ id: 'copy', providerId: null, sourceProviderId: 'file' })],
    });
    expect(document).toMatchObject({
      providers: [{ name: 'p1' }],
      favoritePlaylists: [{ name: 'list' }],
      favoriteAssets: [{ name: 'copy' }],
      favoriteSeries: [],
    });
  });
});

const spoil = (fields: object) => JSON.stringify({ ...write({}), ...fields });

it.each([
  [spoil({}).slice(0, -1), 'Invalid backup JSON payload.'],
  ['[]', 'Backup payload must be an object.'],
  [spoil({ version: '1', appVersion: null }), 'Unsupported backup version.'],
  [spoil({ appVersion: ' ', createdAt: 5 }), 'Missing appVersion.'],
  [spoil({ createdAt: 5, providers: null }), 'Missing createdAt.'],
  [spoil({ favoriteEpisodes: undefined }), 'Backup payload is missing required arrays.'],
])('the reader refuses case %#', (text, message) => {
  expect(() => parseIosBackupFormat(text)).toThrow(message);
});

it('reads numbers and times that come as texts', () => {
  expect([' 1e2 ', '0x10', '-1.5', '', '12a', true, [3]].map((value) => resolveBackupInt(value, 9))).toEqual([
    100, 16, -2, 9, 9, 9, 9,
  ]);
  expect([-5, '1772874300999', '2026-03-07T09:05:00Z', 'Channel 5'].map(resolveEpochSeconds)).toEqual([
    0, 1772874300, 1772874300, 0,
  ]);
});

it('names a backup after the local time unless it was given a name', () => {
  expect(buildDefaultBackupName(new Date(2026, 2, 7, 9, 5))).toBe('Qelvo Backup 2026-03-07 09:05');
  expect(normalizeBackupName('  ')).toMatch(/^Qelvo /);
  expect(normalizeBackupName(' Mine ')).toBe('Mine');
});
