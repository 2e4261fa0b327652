/*
 * Builds recordings whose clock jumps by an hour and checks that `straightenClock` makes them as
 * long as the pictures they hold.
 */
import { mkdtempSync, readFileSync, rmSync, truncateSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { clockRate, findStamps, packetSize, readStamp } from '@qelvo/common';
import { afterAll, expect, it } from 'vitest';
import { loadLoop } from '../../../lab/media/loop';
import { straightenClock } from './recordedClock';

const folder = mkdtempSync(join(tmpdir(), 'qelvo-clock-'));
afterAll(() => rmSync(folder, { recursive: true }));

const anHour = 3600 * 25;

// In the second case the forward pass starts over 50 MiB into the file, so only the pass over the
// first chunk can reach the jump.
it.each([
  { place: 'near its end', parts: [500, 25], rest: 0 },
  { place: 'at the beginning of a large file', parts: [1, 99], rest: 200 * 1024 * 1024 },
])(
  'takes a jump of the clock out of a recording $place',
  async ({ parts: [before = 0, after = 0], rest }) => {
    const loop = await loadLoop(0);
    const path = join(folder, 'recording.ts');
    const pictures = Buffer.concat([loop.read(0, before), loop.read(anHour, after)]);
    writeFileSync(path, pictures);
    // Extends the file with zeros when `rest` is above 0.
    truncateSync(path, pictures.length + rest);
    await straightenClock(path, pictures.length + rest);

    const bytes = readFileSync(path).subarray(0, pictures.length);
    const times: number[] = [];
    for (let start = 0; start < bytes.length; start += packetSize) {
      const packet = bytes.subarray(start, start + packetSize);
      times.push(...findStamps(packet).map((stamp) => readStamp(packet, stamp) / clockRate));
    }
    // At 25 pictures a second, 500 + 25 pictures last 21 seconds. The precision 0 allows half a
    // second of difference, which covers the gap left at the jump.
    expect(Math.max(...times) - Math.min(...times)).toBeCloseTo((before + after) / 25, 0);
  },
);
