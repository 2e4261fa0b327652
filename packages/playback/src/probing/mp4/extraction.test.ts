/*
 * Builds tiny MP4 files from hand-written sample tables and compares the extracted cues and the
 * requested ranges with what the tables say. `extract` serves a file and then reads it back
 * through `fileUrl`. The file stays served, so a test can also detect its tracks.
 */
import { expect, it } from 'vitest';
import { detectContainerSubtitleTracks } from '../subtitleDetector';
import { extractContainerSubtitles } from '../subtitleExtractor';
import { box, join, mp4, uint32 } from '../testing/containers';
import { fileUrl, serveFile } from '../testing/serveFile';
import { batchMp4SampleRanges } from './samples';

/**
 * The leading 0 fills the version and flags, so `values` begins at byte 4 of the box's data.
 */
const table = (type: string, ...values: number[]) => box(type, uint32(0, ...values));
const oneChunk = (sampleCount: number) => join(table('stco', 1, 16), table('stsc', 1, 1, sampleCount, 1));

async function extract(file: Uint8Array<ArrayBuffer>) {
  serveFile(file);
  return [...(await extractContainerSubtitles(fileUrl))];
}

it('follows runs of chunks and of durations, in boxes of version 1', async () => {
  // Each sample has 3 bytes, from offset 16 on. The filler moves "c" to 26, where chunk 2 begins.
  // No chunk holds the fifth sample that `stsz` declares.
  const samples = join([0, 1], 'a', [0, 1], 'b', '????', [0, 1], 'c', [0, 9], 'd');
  const tables = [
    table('stsz', 3, 5),
    table('stts', 2, 2, 500, 1, 250),
    table('co64', 3, 0, 16, 0, 26, 0, 29),
    table('stsc', 2, 1, 2, 1, 2, 1, 1),
  ];
  // 500 ticks are one second. The run of 250 ends before "d", which repeats it.
  expect(await extract(mp4('tx3g', samples, ...tables))).toMatchObject([
    {
      trackIndex: 7,
      language: 'eng',
      cues: [
        { startMs: 0, endMs: 1000, text: 'a' },
        { startMs: 1000, endMs: 2000, text: 'b' },
        { startMs: 2000, endMs: 2500, text: 'c' },
        { startMs: 2500, endMs: 3000, text: 'd' },
      ],
    },
  ]);
});

it('reads WebVTT samples', async () => {
  // The pause has 8 bytes, so it is not skipped as empty, but it gives no text. Without `stts`, a
  // sample lasts one second.
  const [pause, cue] = [box('vtte'), box('vttc', box('sttg', 'line:0'), box('payl', 'Hi'))];
  const file = mp4('wvtt', join(pause, cue), table('stsz', 0, 2, pause.length, cue.length), oneChunk(2));
  expect(await extract(file)).toMatchObject([{ cues: [{ startMs: 1000, endMs: 2000, text: 'Hi' }] }]);
});

it.each(['stpp', 'c608', 'c708'])('lists %s but shows none of its bytes', async (codec) => {
  expect(await extract(mp4(codec, '<tt>a</tt>', table('stsz', 10, 1), oneChunk(1)))).toEqual([]);
  expect(await detectContainerSubtitleTracks(fileUrl)).toMatchObject([{ codec }]);
});

it('does not believe a small file that claims ten million samples', async () => {
  // After the first sample, the 500 claimed bytes exceed the file's size, and the iteration ends.
  const { ranges } = serveFile(mp4('tx3g', [], table('stsz', 500, 10_000_000), oneChunk(10_000_000)));
  await extractContainerSubtitles(fileUrl);
  expect(ranges).toEqual(['bytes=0-1048575', 'bytes=16-515']);
});

// The second sample ends at 1020. A gap of 65,535 bytes is bridged, but one of 65,536 starts a new
// batch.
it.each([
  [66_555, [1000, 200_000]],
  [66_556, [1000, 66_556, 200_000]],
])('joins samples that lie within 64 KiB: the third at %i', (third, starts) => {
  const samples = [1000, 1010, third, 200_000].map((offset) => ({ offset, size: 10 }));
  expect(Array.from(batchMp4SampleRanges(samples), ({ start }) => start)).toEqual(starts);
});
