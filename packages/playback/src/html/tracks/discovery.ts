// Finds subtitles outside the media file: those at the session's subtitle URL, and those that an HLS stream
// offers.
import { normalizeLanguageCode } from '../../languages';
import { parseExternalSubtitleText } from '../../probing/text/externalSubtitles';
import { splitLines } from '../../probing/text/markup';
import type { Mount } from '../mount';
import {
  type CueTrack,
  discoveredIdPrefix,
  type Findings,
  type LinkedTrack,
  mapAuxiliaryResourceUrl,
  rememberSubtitleCacheValue,
} from './findings';
import { resolveSubtitleLabel } from './labels';

const mediaTag = '#EXT-X-MEDIA:';
/**
 * A quoted value may contain commas, while a plain one ends at the next comma:
 * `TYPE=SUBTITLES,NAME="A, B"` gives `SUBTITLES` and `A, B`. The lookbehind keeps a match from
 * starting inside a longer name.
 */
const hlsAttribute = /(?<![A-Z0-9-])([A-Z0-9-]+)=(?:"((?:\\.|[^"\\])*)"|([^,]*))/g;

async function fetchText({ signal }: Mount, url: string, failure: string) {
  const response = await fetch(url, { cache: 'no-store', signal });
  if (response.ok) return { text: await response.text(), contentType: response.headers.get('content-type') };
  // The body won't be read, so it's cancelled to release the connection before the error is
  // thrown.
  await response.body?.cancel();
  throw new Error(`${failure}:${response.status}`);
}

export async function discoverSessionExternalSubtitleTracks(
  { mount, externalSubtitleCache }: Findings,
  sourceUrl: string,
): Promise<CueTrack[]> {
  const url = mapAuxiliaryResourceUrl(mount, sourceUrl, 'subtitle-resource');
  const cached = externalSubtitleCache.get(url);
  if (cached) return cached;
  const { text, contentType } = await fetchText(mount, url, 'external-subtitle-fetch-failed');
  // The file extension in `sourceUrl` tells the format. `url` may be a proxy's URL without an extension.
  const cues = parseExternalSubtitleText(text, { contentType, sourceUrl });
  // An empty result isn't cached, so the next search fetches the URL again.
  if (cues.length === 0) return [];
  const id = `${discoveredIdPrefix}session:0`;
  const tracks = [{ id, label: 'External Subtitles', language: null, cues, complete: true }];
  rememberSubtitleCacheValue(externalSubtitleCache, url, tracks);
  return tracks;
}

/**
 * `quoted` is undefined for a plain value. With `??`, an empty quoted value stays an empty string.
 * If a name is repeated, its last value counts.
 */
const parseHlsAttributeList = (text: string) =>
  new Map(Array.from(text.matchAll(hlsAttribute), ([, name, quoted, plain]) => [name, quoted ?? plain]));

const parseHlsSubtitleTracks = (manifestText: string, manifestUrl: string) =>
  splitLines(manifestText)
    .map((line) => line.trim())
    .filter((line) => line.startsWith(mediaTag))
    .flatMap((line) => {
      const attributes = parseHlsAttributeList(line.slice(mediaTag.length));
      const uri = attributes.get('TYPE')?.toUpperCase() === 'SUBTITLES' && attributes.get('URI');
      // A relative `URI` is resolved against the manifest's URL. `URL.parse` returns null instead
      // of throwing if that fails, and the entry is then left out.
      const url = uri && URL.parse(uri, manifestUrl)?.href;
      return url ? [{ url, attributes }] : [];
    })
    .map(({ url, attributes }, position): LinkedTrack => {
      // `position` counts only the entries that were kept. One audio entry followed by two usable
      // subtitle entries gives `ext:hls:0` and `ext:hls:1`.
      const language = normalizeLanguageCode(attributes.get('LANGUAGE'));
      const label = resolveSubtitleLabel(attributes.get('NAME'), language, position);
      return { id: `${discoveredIdPrefix}hls:${position}`, label, language, url };
    });

export async function discoverHlsSubtitleTracks(mount: Mount): Promise<LinkedTrack[]> {
  const { streamUrl } = mount.session;
  const url = mapAuxiliaryResourceUrl(mount, streamUrl, 'subtitle-manifest');
  const { text } = await fetchText(mount, url, 'hls-master-fetch-failed');
  // Relative addresses are resolved against `streamUrl` and not the mapped `url`, which may point
  // to a different place. Each resolved address is then mapped by itself.
  return parseHlsSubtitleTracks(text, streamUrl).map((track) => ({
    ...track,
    url: mapAuxiliaryResourceUrl(mount, track.url, 'subtitle-resource'),
  }));
}
