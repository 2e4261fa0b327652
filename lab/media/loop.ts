import { readFile } from 'node:fs/promises';
import {
  beginsUnit,
  clockRate,
  findStamps,
  hasPayload,
  moveClocks,
  packetSize,
  payloadStart,
  readStamp,
} from '@qelvo/common';
import { framesPerSecond, loopCount, loopSeconds, mediaFile } from './make.ts';

/**
 * A short MPEG-TS file that is repeated without end. Each repetition is called a round, and continues the
 * clocks and counters of the round before.
 */
export interface Loop {
  /** Returns the bytes of the frames from `first` up to `first + count`, which isn't included. */
  read(first: number, count: number): Buffer;
  /** Returns the length in bytes of the first `count` frames of the stream. */
  lengthOf(count: number): number;
}

const roundTicks = loopSeconds * clockRate;
export const framesPerRound = loopSeconds * framesPerSecond;

const loops = new Map<number, Promise<Loop>>();

export function loadLoop(channel: number): Promise<Loop> {
  const variant = channel % loopCount;
  let loop = loops.get(variant);
  if (!loop) {
    loop = mediaFile(`live-${variant}.ts`)
      .then((file) => readFile(file))
      .then(createLoop);
    loops.set(variant, loop);
    loop.catch(() => loops.delete(variant));
  }
  return loop;
}

interface Packet {
  readonly offset: number;
  readonly pid: number;
  /**
   * Counts the packets with this `pid` and a payload, up to this one. The last four bits of this number are
   * in the packet itself.
   */
  readonly count: number;
}

function createLoop(file: Buffer): Loop {
  const packets = keepOneRound(file);
  const totals = new Map<number, number>();
  for (const { pid, count } of packets) totals.set(pid, count);
  const frames = findFrames(file, packets);

  const readWithinRound = (round: number, first: number, end: number): Buffer => {
    const from = frames[first] ?? packets.length;
    const slice = packets.slice(from, frames[end] ?? packets.length);
    const out = Buffer.allocUnsafe(slice.length * packetSize);
    slice.forEach(({ offset, pid, count }, index) => {
      const packet = out.subarray(index * packetSize, (index + 1) * packetSize);
      file.copy(packet, 0, offset, offset + packetSize);
      const counter = (round * (totals.get(pid) ?? 0) + count) & 15;
      packet[3] = ((packet[3] ?? 0) & 0xf0) | counter;
      moveClocks(packet, round * roundTicks);
    });
    return out;
  };

  return {
    read(first, count) {
      const pieces: Buffer[] = [];
      for (let frame = first; frame < first + count; ) {
        const round = Math.floor(frame / framesPerRound);
        const end = Math.min(first + count, (round + 1) * framesPerRound);
        pieces.push(readWithinRound(round, frame % framesPerRound, end - round * framesPerRound));
        frame = end;
      }
      return Buffer.concat(pieces);
    },
    lengthOf(count) {
      const rounds = Math.floor(count / framesPerRound);
      const rest = frames[count % framesPerRound] ?? packets.length;
      return (rounds * packets.length + rest) * packetSize;
    },
  };
}

/**
 * Returns the file's packets, without those after `loopSeconds`, because the next round begins at that time.
 */
function keepOneRound(file: Buffer): Packet[] {
  const packets: Packet[] = [];
  const counts = new Map<number, number>();
  const begins = new Map<number, number>();
  const finished = new Set<number>();
  for (let offset = 0; offset + packetSize <= file.length; offset += packetSize) {
    const packet = file.subarray(offset, offset + packetSize);
    const pid = packet.readUInt16BE(1) & 0x1fff;
    const stamp = findStamps(packet)[0];
    if (stamp !== undefined) {
      const time = readStamp(packet, stamp);
      const begin = begins.get(pid) ?? time;
      begins.set(pid, begin);
      if (time >= begin + roundTicks) finished.add(pid);
    }
    if (finished.has(pid)) continue;
    const count = (counts.get(pid) ?? 0) + (hasPayload(packet) ? 1 : 0);
    counts.set(pid, count);
    packets.push({ offset, pid, count });
  }
  return packets;
}

/**
 * Returns the index of each picture's first packet. The MPEG-TS tables right before a picture belong to it.
 */
function findFrames(file: Buffer, packets: readonly Packet[]): number[] {
  const frames: number[] = [];
  packets.forEach(({ offset }, index) => {
    const packet = file.subarray(offset, offset + packetSize);
    const start = payloadStart(packet);
    const isPicture = beginsUnit(packet) && packet.readUInt32BE(start) === 0x1e0;
    if (!isPicture) return;
    let first = index;
    while (first > 0 && isTable(file, packets[first - 1])) first--;
    frames.push(frames.length ? first : 0);
  });
  if (frames.length !== framesPerRound) {
    throw new Error(`A live loop has ${frames.length} pictures instead of ${framesPerRound}.`);
  }
  return frames;
}

function isTable(file: Buffer, packet: Packet | undefined): boolean {
  if (!packet) return false;
  const bytes = file.subarray(packet.offset, packet.offset + packetSize);
  return beginsUnit(bytes) && bytes.readUIntBE(payloadStart(bytes), 3) !== 1;
}
