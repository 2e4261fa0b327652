import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { parseM3U } from '@iptv/playlist';
import { createM3uParser } from './parser';

const entryCount = 200_000;

/** A third channels, a third films, a third episodes. */
const buildPlaylistText = () => {
  const lines = ['#EXTM3U'];
  for (let index = 0; index < entryCount; index += 1) {
    const kind = (['live', 'movie', 'series'] as const)[index % 3] ?? 'live';
    const title = kind === 'series' ? `Story ${index % 9000} S01E0${index % 9}` : `Name ${index}`;
    lines.push(
      `#EXTINF:-1 tvg-id="${index}.example" tvg-name="${title}" tvg-logo="http://img.example/${index}.png" group-title="Group ${index % 400}",${title}`,
      `http://panel.example:8080/${kind}/anna/secret/${index}.${kind === 'live' ? 'ts' : 'mkv'}`,
    );
  }
  // One flat text, as a download leaves it.
  return Buffer.from(lines.join('\n')).toString('latin1');
};

const measure = (work: () => unknown) => {
  const start = performance.now();
  work();
  return Math.round(performance.now() - start);
};

/** Bytes that the result of this work takes. */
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
    const text = buildPlaylistText();
    const parse = () => createM3uParser().read(text);
    parse();
    return {
      'parsed and classified': `${measure(parse)} ms`,
      '@iptv/playlist, parsing alone': `${measure(() => parseM3U(text))} ms`,
      'memory with the text': `${(1 + measureMemory(parse) / text.length).toFixed(1)} times the text`,
    };
  },
};
