// Reads and changes the time stamps of MPEG-TS streams, which consist of packets of the same size. Each
// picture and each piece of sound begins in a new packet, which contains its time stamps.

export const packetSize = 188;
/** The number of clock ticks in a second. */
export const clockRate = 90_000;
/** The clock has 33 bits, so it starts again at 0 after this many ticks. */
export const clockRound = 2 ** 33;

const hasAdaptation = (packet: Buffer) => ((packet[3] ?? 0) & 0x20) !== 0;
export const hasPayload = (packet: Buffer) => ((packet[3] ?? 0) & 0x10) !== 0;
export const payloadStart = (packet: Buffer) => 4 + (hasAdaptation(packet) ? 1 + (packet[4] ?? 0) : 0);
export const beginsUnit = (packet: Buffer) => ((packet[1] ?? 0) & 0x40) !== 0 && hasPayload(packet);

/** Returns the positions of the time stamps in `packet`: none if no picture or sound begins in it. */
export function findStamps(packet: Buffer): number[] {
  const start = payloadStart(packet);
  if (!beginsUnit(packet) || start + 19 > packetSize || packet.readUIntBE(start, 3) !== 1) return [];
  const flags = (packet[start + 7] ?? 0) >> 6;
  return flags === 3 ? [start + 9, start + 14] : flags === 2 ? [start + 9] : [];
}

/**
 * Returns the time stamp at the position `at`. Its 33 bits lie in five bytes, with marker bits between them.
 */
export function readStamp(packet: Buffer, at: number): number {
  const high = ((packet[at] ?? 0) >> 1) & 7;
  return high * 2 ** 30 + (packet.readUInt16BE(at + 1) >> 1) * 2 ** 15 + (packet.readUInt16BE(at + 3) >> 1);
}

const addTicks = (time: number, ticks: number) => (((time + ticks) % clockRound) + clockRound) % clockRound;

/** Adds `ticks` to all times in the packet. */
export function moveClocks(packet: Buffer, ticks: number): void {
  for (const at of findStamps(packet)) {
    const time = addTicks(readStamp(packet, at), ticks);
    packet[at] = ((packet[at] ?? 0) & 0xf1) | (Math.floor(time / 2 ** 30) << 1);
    packet.writeUInt16BE((Math.floor(time / 2 ** 15) % 2 ** 15) * 2 + 1, at + 1);
    packet.writeUInt16BE((time % 2 ** 15) * 2 + 1, at + 3);
  }
  const hasClock = hasAdaptation(packet) && (packet[4] ?? 0) > 0 && ((packet[5] ?? 0) & 0x10) !== 0;
  if (!hasClock) return;
  const time = addTicks(packet.readUInt32BE(6) * 2 + ((packet[10] ?? 0) >> 7), ticks);
  packet.writeUInt32BE(Math.floor(time / 2), 6);
  packet[10] = ((packet[10] ?? 0) & 0x7f) | ((time % 2) << 7);
}
