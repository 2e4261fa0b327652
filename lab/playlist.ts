/*
 * Writes the provider's channels, films and first seasons as one M3U text. playlistLines sets the
 * order: the header, the live channels, the films, the series and then any filler. It and its
 * helpers are generators that yield an entry at a time, each with its `#EXTINF` line and its
 * address, and inChunks takes them from there.
 */
import { type Answer, inChunks, type LabRequest, typed } from './answer.ts';
import { type Catalogue, itemsOf, type Title } from './catalogue/catalogue.ts';
import { type Provider, posterUrl } from './panel.ts';

/**
 * Answers with the whole catalogue as an M3U list. It lists only the first season of each series, because
 * all seasons would make it three times as long.
 */
export function answerPlaylist(provider: Provider, { url, faults }: LabRequest): Answer {
  const extension = url.searchParams.get('output') === 'm3u8' ? 'm3u8' : 'ts';
  // The fault gives mebibytes: 200 becomes 209,715,200. Without the fault this is 0 and the filler
  // loop never runs.
  const filler = (faults.number('huge', 200) ?? 0) * 1024 * 1024;
  return typed('audio/x-mpegurl', inChunks(playlistLines(provider, extension, filler)));
}

function* playlistLines(provider: Provider, extension: string, filler: number): Generator<string> {
  // Panels write this second line, although it is made for HLS playlists.
  yield '#EXTM3U\n#EXT-X-SESSION-DATA:DATA-ID="lab.northlight"\n';
  yield* channelLines(provider, extension);
  for (const type of ['movie', 'serie'] as const) {
    for (const category of provider.catalogue.categories[type]) {
      for (const index of itemsOf(category)) {
        yield* titleLines(provider, provider.catalogue.title(type, index));
      }
    }
  }
  // Only the filler itself is counted, not the catalogue before it. The last line may pass the
  // limit, so the excess is less than one line.
  for (let size = 0, number = 1; size < filler; number++) {
    const line = `#EXTINF:-1 tvg-id="" tvg-logo="" group-title="Overflow",Overflow ${number}\n${streamUrl(provider, 'live', `${number}.${extension}`)}\n`;
    size += line.length;
    yield line;
  }
}

function* channelLines(provider: Provider, extension: string): Generator<string> {
  const { baseUrl, account, catalogue } = provider;
  const login = new URLSearchParams({ ...account });
  for (const category of catalogue.categories.live) {
    for (const index of itemsOf(category)) {
      // The logo is written for each channel, even where the panel's list sends null for it. A
      // channel without a guide keeps an empty `tvg-id`.
      const { id, name, art, hasGuide } = catalogue.channel(index);
      // Some real M3U lists put the guide's URL into `tvg-id`, where the channel's name in the guide belongs.
      const guide = index < 18 ? `${baseUrl}/player_api.php?${login}&stream_id=${id}` : `${art}.lab`;
      const logo = `${baseUrl}/art/logos/${art}.svg`;
      const attributes = `tvg-id="${hasGuide ? guide : ''}" tvg-name="${name}" tvg-logo="${logo}" group-title="${category.name}"`;
      yield `#EXTINF:-1 ${attributes},${name}\n${streamUrl(provider, 'live', `${id}.${extension}`)}\n`;
    }
  }
}

/**
 * A film yields one entry and a series one for each episode of its first season. The title goes
 * without the category's prefix, which the panel's lists do include.
 */
function* titleLines(provider: Provider, entry: Title): Generator<string> {
  const { id, type, title, year, extension, category } = entry;
  const attributes = `tvg-logo="${posterUrl(provider.baseUrl, entry)}" group-title="${category.name}"`;
  if (type === 'movie') {
    yield `#EXTINF:-1 ${attributes},${title} (${year})\n${streamUrl(provider, 'movie', `${id}.${extension}`)}\n`;
    return;
  }
  for (const episode of firstSeason(provider.catalogue, entry)) {
    // Episode 3 becomes "03" and so "S01E03". The season can be fixed in the text because
    // firstSeason lets no other through.
    const number = String(episode.number).padStart(2, '0');
    // The path says "series", while the catalogue's type is "serie", so `type` can't be passed on
    // here.
    const address = streamUrl(provider, 'series', `${episode.id}.${episode.extension}`);
    yield `#EXTINF:-1 ${attributes},${title} S01E${number} ${episode.title}\n${address}\n`;
  }
}

/**
 * Compares the catalogue's own season number, which the panel's fault "specials" doesn't shift.
 */
function firstSeason(catalogue: Catalogue, series: Title) {
  return catalogue.episodes(series).filter(({ season }) => season === 1);
}

function streamUrl({ baseUrl, account }: Provider, kind: string, file: string): string {
  return `${baseUrl}/${kind}/${account.username}/${account.password}/${file}`;
}
