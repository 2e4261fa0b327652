// When a few packets are lost, the recording goes on. After more than `mostLostPackets`, about a second of
// video, its file is ended.
const lostPacketMessage = 'Failed writing packet';
const mostLostPackets = 50;
const forgetLossesAfterMs = 15_000;

// FFmpeg logs this when it refuses a packet whose time stamp is older than that of the packet before. If
// packets are refused without this message, the disk is full.
const oldPacketMessage = 'non monotonically increasing dts';

// A file holds the tracks that were chosen at its start. When the user chooses another track, libmpv closes
// the file properly but logs this as an error.
const newTrackMessage = 'New stream appeared';

/**
 * Returns a function that must get each error that the player logs while it writes one file. The function
 * returns null if the file can continue, and "failure" if the recording has failed. Otherwise a new file must
 * begin, and the function returns where: see `next` in `SessionRecorder.ts`.
 */
export function createErrorCounter() {
  let isPacketOld = false;
  let lostPackets = 0;
  let lastLossAt = 0;

  return (prefix: unknown, message: string): 'picture' | 'now' | 'failure' | null => {
    if (message.startsWith(newTrackMessage)) return 'picture';
    if (message.includes(oldPacketMessage)) isPacketOld = true;
    if (prefix !== 'recorder') return null;
    const result = isPacketOld ? 'now' : 'failure';
    isPacketOld = false;
    const now = Date.now();
    lostPackets = now - lastLossAt > forgetLossesAfterMs ? 1 : lostPackets + 1;
    lastLossAt = now;
    return message.startsWith(lostPacketMessage) && lostPackets <= mostLostPackets ? null : result;
  };
}
