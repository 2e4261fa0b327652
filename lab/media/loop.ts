import { readFile } from 'node:fs/promises';
import { framesPerSecond, loopCount, loopSeconds, mediaFile } from './make.ts';

/**
 * A short MPEG-TS file that plays without end: frame n of the stream is a copy of a frame of the file, with the
 * clocks and counters moved on. Nothing is kept between reads, so one loop serves any number of viewers.
 */
export interface Loop {
  /** Bytes of the frames [first, first + count) of the endless stream. */
  read(first: number, count: number): Buffer;
  /** Length in bytes of the first `count` frames, from the start of a round: one pass of the file. */
  lengthOf(count: number): number;
}

const packetSize = 188;
const clockRate = 90_000;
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
  /** Counts the packets of this `pid` that have a payload, as the continuity counter does. */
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
      moveClocks(packet, (round * roundTicks) % 2 ** 33);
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

/** Drops packets from after the end of the round, because the next round begins at that moment. */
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

/** Index of the first packet of each picture; the tables right before a picture belong to it. */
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

const beginsUnit = (packet: Buffer) => ((packet[1] ?? 0) & 0x40) !== 0 && hasPayload(packet);
const hasPayload = (packet: Buffer) => ((packet[3] ?? 0) & 0x10) !== 0;
const hasAdaptation = (packet: Buffer) => ((packet[3] ?? 0) & 0x20) !== 0;
const payloadStart = (packet: Buffer) => 4 + (hasAdaptation(packet) ? 1 + (packet[4] ?? 0) : 0);

/** Where the packet's presentation and decoding times stand, if it begins a frame. */
function findStamps(packet: Buffer): number[] {
  const start = payloadStart(packet);
  if (!beginsUnit(packet) || start + 19 > packetSize || packet.readUIntBE(start, 3) !== 1) return [];
  const flags = (packet[start + 7] ?? 0) >> 6;
  return flags === 3 ? [start + 9, start + 14] : flags === 2 ? [start + 9] : [];
}

/** A 33-bit time stands in five bytes, with marker bits between. */
export function readStamp(packet: Buffer, at: number): number {
  const high = ((packet[at] ?? 0) >> 1) & 7;
  return high * 2 ** 30 + (packet.readUInt16BE(at + 1) >> 1) * 2 ** 15 + (packet.readUInt16BE(at + 3) >> 1);
}

function moveClocks(packet: Buffer, ticks: number): void {
  for (const at of findStamps(packet)) {
    const time = (readStamp(packet, at) + ticks) % 2 ** 33;
    packet[at] = ((packet[at] ?? 0) & 0xf1) | (Math.floor(time / 2 ** 30) << 1);
    packet.writeUInt16BE((Math.floor(time / 2 ** 15) % 2 ** 15) * 2 + 1, at + 1);
    packet.writeUInt16BE((time % 2 ** 15) * 2 + 1, at + 3);
  }
  const hasClock = hasAdaptation(packet) && (packet[4] ?? 0) > 0 && ((packet[5] ?? 0) & 0x10) !== 0;
  if (!hasClock) return;
  const time = (packet.readUInt32BE(6) * 2 + ((packet[10] ?? 0) >> 7) + ticks) % 2 ** 33;
  packet.writeUInt32BE(Math.floor(time / 2), 6);
  packet[10] = ((packet[10] ?? 0) & 0x7f) | ((time % 2) << 7);
}
