import { open } from 'node:fs/promises';
import { clockRate, clockRound, findStamps, moveClocks, packetSize, readStamp } from '@qelvo/common';

/**
 * If the timestamps of a stream change by more than this from one packet to the next, they have jumped. With
 * a jump, a short recording would seem to be hours long.
 */
export const longestClockStepSeconds = 60;

/**
 * libmpv reads at most this many bytes ahead of the shown picture, and a recording contains all that libmpv
 * has read.
 */
const mostBytesAhead = 150 * 1024 * 1024;
const chunkSize = packetSize * 5000;
/**
 * Where a jump of the timestamps is removed, they still advance by this much. Sound and picture don't end at
 * the same moment, so without this gap one of them would overlap with what follows.
 */
const gapTicks = clockRate / 5;

/**
 * Returns a function that removes the jumps of the timestamps from a chunk, and tells whether the chunk has
 * changed. With `isBackwards` it changes the packets before a jump, not those after it.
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
 * Removes the jumps of the timestamps from a recorded file. A new file begins when the shown picture reaches
 * a jump, but by then the old file already contains data from after the jump. So there are jumps only near
 * the beginning and the end of a file.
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
