import { setFlagsFromString } from 'node:v8';
import { runInNewContext } from 'node:vm';
import { expect, it, vi } from 'vitest';
import { extractMediaMetadata } from './mediaInfo/probe';
import { detectContainerSubtitleTracks } from './subtitleDetector';
import { extractContainerSubtitles } from './subtitleExtractor';
import { createFilms } from './testing/films';
import { answerRange, fileUrl, replace } from './testing/serveFile';
import { parseExternalSubtitleText } from './text/externalSubtitles';

vi.mock('./mediaInfo/wasmUrl', () => import('./testing/wasmPath'));

const names = ['ffmpeg.mkv', 'mkvmerge.mkv', 'front.mp4', 'end.mp4'] as const;
/**
 * Only this many bytes at the start and at the end of a film are damaged. They hold the tables that say where
 * the pictures, sounds and texts lie.
 */
const structureBytes = 6000;

setFlagsFromString('--expose-gc');
const collectGarbage: () => void = runInNewContext('gc');

async function measureMemory() {
  for (let round = 0; round < 3; round++) {
    await new Promise(setImmediate);
    collectGarbage();
  }
  const { heapUsed, external } = process.memoryUsage();
  return heapUsed + external;
}

/** Makes random damage that is the same in every run of the test. */
function createDamage() {
  let state = 21;
  const below = (limit: number) => {
    state = (state * 48_271) % 2_147_483_647;
    return state % limit;
  };
  // Changes the film itself instead of a copy, because copying a long film is slow. `repair` undoes the
  // changes.
  return (original: Uint8Array<ArrayBuffer>) => {
    const bytes = original.subarray(0, below(3) === 0 ? 1 + below(original.length) : undefined);
    const flips = Array.from({ length: 1 + below(12) }, () => {
      const distance = below(Math.min(structureBytes, bytes.length));
      return { at: below(2) === 0 ? distance : bytes.length - 1 - distance, bit: 1 << below(8) };
    });
    const flip = () => {
      for (const { at, bit } of flips) bytes[at] = (bytes[at] ?? 0) ^ bit;
    };
    flip();
    return { bytes, repair: flip };
  };
}

it('reads thousands of cut and damaged films without a failure and without keeping memory', async () => {
  const damage = createDamage();
  const [small, large] = [createFilms('small'), createFilms('large')];
  const originals = names.map((name) => ({ short: small.read(name), long: large.read(name) }));
  const failures: unknown[] = [];
  let file = new Uint8Array();
  let requestCount = 0;
  let mostRequests = 0;
  let filesWithCues = 0;
  // The extractor catches its own errors and only logs them, so the test collects them from the log.
  replace(console, 'warn', (message, details) => /extractor-error$/.test(message) && failures.push(details));
  replace(globalThis, 'fetch', async (_url, init) => {
    requestCount += 1;
    return answerRange(file, new Headers(init?.headers).get('range') ?? '');
  });

  async function readDamagedFilms(rounds: number) {
    for (let round = 0; round < rounds; round++) {
      for (const { short, long } of originals) {
        const { bytes, repair } = damage(round % 10 === 0 ? long : short);
        file = bytes;
        requestCount = 0;
        if ((await extractContainerSubtitles(fileUrl)).length > 0) filesWithCues += 1;
        mostRequests = Math.max(mostRequests, requestCount);
        await detectContainerSubtitleTracks(fileUrl);
        // `extractMediaMetadata` is slow, because each call starts a new WebAssembly instance. So it is
        // called only in some rounds.
        if (round % 45 === 0) await extractMediaMetadata(fileUrl);
        repair();
      }
    }
    return measureMemory();
  }

  const early = await readDamagedFilms(100);
  const late = await readDamagedFilms(700);
  expect(failures).toEqual([]);
  expect(late - early).toBeLessThan(8 * 1024 * 1024);
  expect(mostRequests).toBeLessThan(100);
  // If only few films could still be read, this test would prove nothing.
  expect(filesWithCues).toBeGreaterThan(1000);
}, 300_000);

// A regular expression that backtracks would need hours for each of these texts.
it.each([
  ['<tt>', '<p begin="1s" '],
  ['<tt>', '<p>'],
  ['00:01.000 --> 00:02.000\n', '<'],
  ['00:01.000 --> 00:02.000\na', ' '],
  ['[Events]\nDialogue: 0,0:01,0:02,,,,,,,', '{'],
  ['a', '\n'],
])('is not held up by the text %j with a million times %j', (start, piece) => {
  expect(parseExternalSubtitleText(`${start}${piece.repeat(1_000_000)}.`).length).toBeLessThan(2);
});
