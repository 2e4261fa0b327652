import type { Provider } from '@qelvo/library';
import { resolvePanelBase } from '../foundations/panel';
import { parseAllowedFormats } from '../foundations/values';

/** Builds the URLs that are stored in the records of an Xtream provider. */
export const createXtreamAddresses = ({ xtreamUrl, login, password }: Provider) => {
  const encodedLogin = encodeURIComponent(login);
  const encodedPassword = encodeURIComponent(password);
  // Some servers don't accept two slashes in a row.
  const base = resolvePanelBase(xtreamUrl);
  const api = `${base}/player_api.php?username=${encodedLogin}&password=${encodedPassword}`;
  const streamAccount = `${encodeStreamSegment(login)}/${encodeStreamSegment(password)}`;
  const series = `${base}/series/${encodedLogin}/${encodedPassword}`;

  return {
    stream: (type: 'live' | 'movie', streamId: number, extension: string) =>
      `${base}/${type}/${streamAccount}/${streamId}.${extension}`,
    episode: (episodeId: number, extension: string) => `${series}/${episodeId}.${extension}`,
    guide: (streamId: number) => `${api}&stream_id=${streamId}`,
    seriesInfo: (seriesId: number) => `${api}&action=get_series_info&series_id=${seriesId}`,
  };
};

export type XtreamAddresses = ReturnType<typeof createXtreamAddresses>;

export const buildXtreamSeriesInfoUrl = (provider: Provider, seriesId: number) =>
  createXtreamAddresses(provider).seriesInfo(seriesId);

/**
 * Encodes a user name or password for a stream's URL. Servers compare it as it was typed, so only characters
 * that would break the path are encoded.
 */
const encodeStreamSegment = (value: string) => value.replace(/[/\\?#%]/g, encodeURIComponent);

/**
 * Returns "m3u8" if the chosen format or one of the provider's formats is HLS. Else returns the chosen
 * format, or the provider's first.
 */
export const resolvePreferredLiveFormat = ({ selectedFormat, allowedFormats }: Provider): string => {
  const formats = parseAllowedFormats([selectedFormat ?? '', ...allowedFormats]);
  return formats.includes('m3u8') || formats.includes('hls') ? 'm3u8' : (formats[0] ?? 'ts');
};
