/*
 * Reads a live loop across the seam between two rounds and walks through its MPEG-TS packets, to
 * show that counters and clocks run on there.
 */
import { packetSize, readStamp } from '@qelvo/common';
import { expect, test } from 'vitest';
import { framesPerRound, loadLoop } from './loop.ts';

/** Lists what would disturb a player: a clock that jumps, or a packet that seems lost. */
function inspect(stream: Buffer) {
  const counters = new Map<number, number>();
  const times = new Map<number, number>();
  const gaps: string[] = [];
  for (let at = 0; at < stream.length; at += packetSize) {
    const packet = stream.subarray(at, at + packetSize);
    if (packet[0] !== 0x47) gaps.push(`no packet at ${at}`);
    const pid = packet.readUInt16BE(1) & 0x1fff;
    const control = packet[3] ?? 0;
    // Only packets with a payload advance the counter, which is separate for each `pid` and goes
    // from 15 back to 0.
    if (control & 0x10) {
      const previous = counters.get(pid);
      if (previous !== undefined && (control & 15) !== ((previous + 1) & 15))
        gaps.push(`packet lost at ${at}`);
      counters.set(pid, control & 15);
    }
    // An adaptation field moves the payload back: a length byte of 7 gives 4 + 1 + 7 = 12.
    const start = 4 + (control & 0x20 ? 1 + (packet[4] ?? 0) : 0);
    const beginsFrame = packet.readUInt16BE(1) & 0x4000 && packet.readUIntBE(start, 3) === 1;
    if (!beginsFrame) continue;
    const time = readStamp(packet, start + 9);
    const step = time - (times.get(pid) ?? time);
    // 3600 ticks of the 90 kHz clock are 40 ms.
    if (times.has(pid) && (step <= 0 || step > 3600)) gaps.push(`clock moves by ${step} at ${at}`);
    times.set(pid, time);
  }
  return { gaps, streams: times.size };
}

test('a loop goes on without a jump where its end meets its beginning, however it is read', async () => {
  const loop = await loadLoop(0);
  // Begins 60 frames before a round ends, so 120 frames lie half on each side.
  const first = 7 * framesPerRound - 60;
  const whole = loop.read(first, 120);
  expect(inspect(whole)).toEqual({ gaps: [], streams: 2 });
  expect(whole.equals(Buffer.concat([loop.read(first, 47), loop.read(first + 47, 73)]))).toBe(true);
}, 60_000);
