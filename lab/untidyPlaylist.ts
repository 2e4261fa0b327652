import { type Answer, typed } from './answer.ts';
import type { Provider } from './panel.ts';

export const untidyFile = 'untidy.m3u';

/**
 * Answers with an M3U list that has the oddities of real ones, such as repeated entries and broken lines.
 */
export function answerUntidyPlaylist({ baseUrl, account }: Provider): Answer {
  const login = `${account.username}/${account.password}`;
  const channel = (id: number) => `${baseUrl}/live/${login}/${id}.ts`;
  const entry = (group: string, title: string, address: string, logo = '') =>
    `#EXTINF:-1 tvg-logo="${logo}" group-title="${group}",${title}\n${address}\n`;
  const episode = `${baseUrl}/series/${login}/10000101.mkv`;

  const entries = [
    // The same channel or episode in two groups, and twice in one group.
    entry('News', 'Harbour One', channel(1001)),
    entry('Islands', 'Harbour One', channel(1001)),
    entry('Islands', 'Harbour One', channel(1001)),
    entry('Drama', 'Low Tide S01E01', episode),
    entry('Drama', 'Low Tide S01E01', episode),
    entry('New', 'Low Tide S01E01', episode),
    // "Ab", "BA" and "C " have the same hash, which must not give these entries the same ids.
    ...['Ab', 'BA', 'C '].map((twin) => entry('News', `Studio ${twin}1`, channel(1002))),
    ...['Ab', 'BA'].map((twin) => entry(`Coast ${twin}`, 'Pier', channel(1003))),
    ...['Ab', 'BA'].map((twin) => entry('Drama', `Ward ${twin} S01E01`, episode)),
    // Three channels whose titles look like those of films or series, and one real film.
    entry('Films', 'Corvo Cinema', `${baseUrl}/${login}/1004`),
    entry('Films', 'Series Max', `${baseUrl}/${login}/1005.m3u8`),
    entry('News', 'Weather 24x7', `${baseUrl}/${login}/1012-weather.ts`),
    entry('Films', 'Маяк 2', `${baseUrl}/movie/${login}/1000001.mp4`),
    // Broken lines.
    `#EXTINF:-1 tvg-id="",group-title="Broken",Comma\n${channel(1006)}\n`,
    `#EXTINF:-1 tvg-name="Odd group-title="Broken",Odd quote\n${channel(1007)}\n`,
    entry('Broken', 'Stray line', `</div>\n${channel(1008)}`),
    entry('Broken', 'Old line ends', channel(1009)).replaceAll('\n', '\r'),
    // A URL that ends in request headers, which only some players understand.
    entry('Islands', 'For another player', `${channel(1013)}|User-Agent=Lamp/2.0&Referer=${baseUrl}/`),
    // Logos that must never be loaded.
    entry('Islands', 'From the disk', channel(1010), 'file:///etc/hostname'),
    entry('Islands', 'From a share', channel(1011), '//127.0.0.1/share/logo.png'),
  ];
  return typed('audio/x-mpegurl', `#EXTM3U\n${entries.join('').trimEnd()}`);
}
