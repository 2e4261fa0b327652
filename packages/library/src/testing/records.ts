import type { Asset, GuideEntry, Playlist, Provider, Series } from '../records';

export { createPick } from './pick';

// These functions create complete records for tests. A test passes only the fields that matter to it.

/** The parental locks of a channel, a series and its episode, as earlier versions stored them. */
export const olderLocks = [
  'm3u:p1:live:asset:2',
  'm3u:p1:serie:4:episode',
  'm3u:p1:serie:series:3',
  'mark:address:113423245',
  'mark:name:m3u:p1:live:Noon',
];

export const createProvider = (fields: Partial<Provider> & { id: string }): Provider => ({
  name: fields.id,
  url: '',
  login: 'user',
  password: 'secret',
  xtreamUrl: 'http://panel.example',
  flag: 0,
  isXtream: true,
  isActive: false,
  allowedFormats: ['ts'],
  selectedFormat: null,
  expirationDate: null,
  ...fields,
});

export const createPlaylist = (fields: Partial<Playlist> & { id: string }): Playlist => ({
  xtreamId: 1,
  name: fields.id,
  description: '',
  iconUrl: '',
  isSystemIcon: false,
  isProtected: false,
  type: 'live',
  sort: 1,
  providerId: 'p1',
  ...fields,
});

export const createAsset = (fields: Partial<Asset> & { id: string }): Asset => ({
  xtreamId: 1,
  name: fields.id,
  url: `http://panel.example/live/user/secret/${fields.id}.ts`,
  allowedFormats: ['ts'],
  year: null,
  iconUrl: '',
  sort: 1,
  xmltvChannelId: null,
  isProtected: false,
  type: 'live',
  tmdbId: null,
  tmdbRating: null,
  tmdbOverview: '',
  metadataBlob: null,
  playerPosition: 0,
  mediaLength: 0,
  season: null,
  addedAt: null,
  isDefaultVlc: false,
  hasCatchup: false,
  catchupDuration: 0,
  seriesId: null,
  playlistId: 'list',
  providerId: 'p1',
  playbackSourceAssetId: null,
  ...fields,
});

export const createSeries = (fields: Partial<Series> & { id: string }): Series => ({
  xtreamId: 1,
  name: fields.id,
  description: '',
  iconUrl: '',
  isProtected: false,
  sort: 1,
  tmdbId: null,
  tmdbRating: null,
  tmdbOverview: '',
  metadataBlob: null,
  addedAt: null,
  currentEpisodeId: null,
  playlistId: 'list',
  providerId: 'p1',
  sourceSeriesId: null,
  sourceProviderId: null,
  ...fields,
});

export const createGuideEntry = (fields: Partial<GuideEntry> & { id: string }): GuideEntry => ({
  url: 'http://panel.example/guide',
  channelId: 'channel',
  title: fields.id,
  description: '',
  iconUrl: '',
  startAt: '2026-01-01T10:00:00.000Z',
  stopAt: '2026-01-01T11:00:00.000Z',
  ...fields,
});
