import { parseM3U } from '@iptv/playlist';
import type { Provider } from '@qelvo/library';
import { runInSlices } from '../foundations';
import { parseM3uEntries } from './parser';
import { buildSnapshot } from './snapshot';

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

const measure = async (work: () => unknown) => {
  const start = performance.now();
  await work();
  return Math.round(performance.now() - start);
};

/** The longest time for which nothing else got a turn while the work ran. */
const measureLongestTask = async (work: () => Promise<unknown>) => {
  let longest = 0;
  let last = performance.now();
  const beat = () => {
    longest = Math.max(longest, performance.now() - last);
    last = performance.now();
    next = setImmediate(beat);
  };
  let next = setImmediate(beat);
  await work();
  beat();
  clearImmediate(next);
  return Math.round(longest);
};

const measureMemory = (work: () => unknown) => {
  globalThis.gc?.();
  const before = process.memoryUsage().heapUsed;
  const kept = work();
  globalThis.gc?.();
  const grown = process.memoryUsage().heapUsed - before;
  return kept ? grown : 0;
};

export default {
  name: `M3U text of ${entryCount} entries`,
  run: async () => {
    const text = buildPlaylistText();
    const provider = { id: 'p', name: 'List', url: '', allowedFormats: [] } as unknown as Provider;
    const build = () => runInSlices(buildSnapshot(text, provider, 1000));
    const parse = () => [...parseM3uEntries(text)];

    parse();
    const own = await measure(parse);
    const parsingAlone = await measure(() => parseM3U(text));
    const memory = (text.length + measureMemory(parse)) / text.length;
    return {
      'parsed and classified': `${own} ms`,
      '@iptv/playlist, parsing alone': `${parsingAlone} ms`,
      'memory with the text': `${memory.toFixed(1)} times the text`,
      'all library records': `${await measure(build)} ms`,
      'longest task': `${await measureLongestTask(build)} ms`,
    };
  },
};
