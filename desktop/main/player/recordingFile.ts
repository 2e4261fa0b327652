import { stat } from 'node:fs/promises';
import { setTimeout as delay } from 'node:timers/promises';

const stillnessMs = 150;
const maximumWaits = 10;

const fileSize = (path: string) =>
  stat(path).then(
    ({ size }) => size,
    () => 0,
  );

/** libmpv writes out the rest of a recording a moment after it was told to stop. */
export async function waitForRecordingFile(path: string) {
  let size = await fileSize(path);
  for (let wait = 0; wait < maximumWaits; wait += 1) {
    await delay(stillnessMs);
    const next = await fileSize(path);
    if (next === size) return;
    size = next;
  }
}
