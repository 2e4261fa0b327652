import type { Asset, GuideEntry } from '@qelvo/library';

/** The id of a past programme's asset is the channel's id, this separator and the guide entry's id. */
export const catchupSeparator = '::catchup::';

export interface CatchupInput {
  readonly liveUrl: string;
  readonly startAt: string;
  readonly endAt: string;
  readonly now?: Date | number;
  /** Keeps the stream's file extension, unless this is false. */
  readonly preserveStreamExtension?: boolean;
}

/**
 * Returns the URL at which an Xtream server replays a programme. Null when the programme hasn't ended or
 * can't be replayed.
 */
export const buildCatchupUrl = (input: CatchupInput): string | null => {
  const { liveUrl, startAt, endAt, now = Date.now(), preserveStreamExtension = true } = input;
  const url = URL.parse(liveUrl);
  const start = Date.parse(startAt);
  const end = Date.parse(endAt);
  const minutes = Math.floor((end - start) / 60_000);
  if (!url || !(minutes > 0) || end > Number(now)) return null;

  const segments = url.pathname.split('/').filter((segment) => segment !== '');
  const position = segments.lastIndexOf('live');
  const [username, password, file] = segments.slice(position + 1);
  if (position < 0 || !username || !password || !file) return null;

  const stream = preserveStreamExtension ? file : file.replace(/(?<=.)\.[^.]*$/, '');
  const account = [...segments.slice(0, position), 'timeshift', username, password];
  url.pathname = [...account, minutes, formatCatchupStart(start), stream].join('/');
  url.search = '';
  url.hash = '';
  return url.href;
};

/** Returns the start in UTC, in the form that Xtream servers expect: "2024-03-05:19-30". */
const formatCatchupStart = (start: number): string => {
  const [date = '', time = ''] = new Date(start).toISOString().split('T');
  return `${date}:${time.slice(0, 5).replace(':', '-')}`;
};

/** Returns an asset that plays a past programme of the channel, or null when it can't be replayed. */
export const createCatchupAsset = (
  asset: Asset,
  guide: GuideEntry,
  now: Date | number = Date.now(),
): Asset | null => {
  if (!asset.hasCatchup) return null;
  const url = buildCatchupUrl({ liveUrl: asset.url, startAt: guide.startAt, endAt: guide.stopAt, now });
  if (!url) return null;

  // The URL's path contains the user name and password, so only the server is logged.
  const server = new URL(url).origin;
  console.info('[catchup]', 'generated url', { assetId: asset.id, guideEntryId: guide.id, server });
  return {
    ...asset,
    id: asset.id + catchupSeparator + guide.id,
    name: asset.name.includes(guide.title) ? asset.name : `${asset.name} - ${guide.title}`,
    url,
    allowedFormats: ['m3u8', 'ts'],
    playerPosition: 0,
    playbackSourceAssetId: asset.id,
  };
};
