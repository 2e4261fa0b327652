import { open } from 'node:fs/promises';
import { clockRate, clockRound, findStamps, moveClocks, packetSize, readStamp } from '@qelvo/common';

/** A longer step in a channel's clock counts as a jump. A file with a jump seems to be hours long. */
export const longestClockStepSeconds = 60;

/**
 * libmpv reads at most this many bytes ahead of the shown picture, and a recording contains all that libmpv
 * has read.
 */
const mostBytesAhead = 150 * 1024 * 1024;
const chunkSize = packetSize * 5000;
/**
 * Sound and picture don't end at the same moment before a jump. This gap keeps the times after the jump from
 * overlapping with the longer of the two.
 */
const gapTicks = clockRate / 5;

/**
 * Returns a function that takes a file chunk by chunk, corrects the clocks of all packets after a jump, and
 * returns true if it has changed the chunk. With `isBackwards` it corrects the packets before a jump instead.
 */
function createStraightener(isBackwards = false) {
  let lastTime = Number.NaN;
  let shift = 0;
  return (chunk: Buffer) => {
    const count = Math.floor(chunk.length / packetSize);
    let hasChanged = false;
    for (let index = 0; index < count; index += 1) {
      const start = (isBackwards ? count - 1 - index : index) * packetSize;
      const packet = chunk.subarray(start, start + packetSize);
      const [stamp] = findStamps(packet);
      if (stamp !== undefined) {
        const time = readStamp(packet, stamp);
        const step = Math.abs(time + shift - lastTime) % clockRound;
        if (Math.min(step, clockRound - step) > longestClockStepSeconds * clockRate)
          shift = lastTime + (isBackwards ? -gapTicks : gapTicks) - time;
        lastTime = time + shift;
      }
      if (shift === 0) continue;
      moveClocks(packet, shift);
      hasChanged = true;
    }
    return hasChanged;
  };
}

/**
 * Removes the jumps of the channel's clock from a recorded file. Only the file's beginning and its end can
 * have jumps, because a new file begins when the picture reaches a jump.
 */
export async function straightenClock(path: string, size: number) {
  const file = await open(path, 'r+');
  const change = async (start: number, straighten: (chunk: Buffer) => boolean) => {
    const { buffer, bytesRead } = await file.read(Buffer.allocUnsafe(chunkSize), 0, chunkSize, start);
    if (straighten(buffer.subarray(0, bytesRead))) await file.write(buffer, 0, bytesRead, start);
  };
  try {
    await change(0, createStraightener(true));
    const straighten = createStraightener();
    const firstPacket = Math.floor(Math.max(0, size - mostBytesAhead) / packetSize);
    for (let start = firstPacket * packetSize; start < size; start += chunkSize)
      await change(start, straighten);
  } finally {
    await file.close();
  }
}
