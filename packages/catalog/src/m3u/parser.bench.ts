import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { parseM3U } from '@iptv/playlist';
import { createM3uParser } from './parser';

const entryCount = 200_000;
/**
 * `parseM3U`, with which our parser is compared, needs four times as long for a text of twice the length. So
 * it gets short texts.
 */
const entriesAtOnce = 500;

/** Builds an M3U text: a third of its entries are channels, a third films and a third episodes. */
const buildPlaylistText = (first: number) => {
  const lines = ['#EXTM3U'];
  for (let index = first; index < first + entriesAtOnce; index += 1) {
    const kind = (['live', 'movie', 'series'] as const)[index % 3] ?? 'live';
    const title = kind === 'series' ? `Story ${index % 9000} S01E0${index % 9}` : `Name ${index}`;
    lines.push(
      `#EXTINF:-1 tvg-id="${index}.example" tvg-name="${title}" tvg-logo="http://img.example/${index}.png" group-title="Group ${index % 400}",${title}`,
      `http://panel.example:8080/${kind}/anna/secret/${index}.${kind === 'live' ? 'ts' : 'mkv'}`,
    );
  }
  // JavaScript may keep a joined text in parts. This makes it one flat text, like a download.
  return Buffer.from(`${lines.join('\n')}\n`).toString('latin1');
};

const measure = (work: () => unknown) => {
  const start = performance.now();
  work();
  return Math.round(performance.now() - start);
};

/** Returns how many bytes of memory the result of `work` takes. */
const measureMemory = (work: () => unknown) => {
  setFlagsFromString('--expose-gc');
  const collectGarbage: () => void = runInNewContext('gc');
  collectGarbage();
  const before = process.memoryUsage().heapUsed;
  const kept = [work()];
  collectGarbage();
  const bytes = process.memoryUsage().heapUsed - before;
  kept.pop();
  return bytes;
};

export default {
  name: `M3U text of ${entryCount} entries`,
  run: async () => {
    const texts = Array.from({ length: entryCount / entriesAtOnce }, (_, piece) =>
      buildPlaylistText(piece * entriesAtOnce),
    );
    const parse = () => texts.map(createM3uParser().read);
    let ours = Number.POSITIVE_INFINITY;
    let anchor = Number.POSITIVE_INFINITY;
    for (let turn = 0; turn < 5; turn += 1) {
      ours = Math.min(ours, measure(parse));
      anchor = Math.min(
        anchor,
        measure(() => texts.map((text) => parseM3U(text))),
      );
    }
    const length = texts.reduce((sum, text) => sum + text.length, 0);
    return {
      'parsed and classified': `${ours} ms`,
      '@iptv/playlist, parsing alone': `${anchor} ms`,
      ratio: (ours / anchor).toFixed(2),
      'memory with the text': `${(1 + measureMemory(parse) / length).toFixed(1)} times the text`,
    };
  },
};
