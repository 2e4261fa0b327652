import { mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { inRoot } from './paths.mjs';

const waitMs = 200;
const settleMs = 50;

const pause = (ms) => Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, ms);

function isRunning(pid) {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return error.code === 'EPERM';
  }
}

/** Empty when the file isn't there, or not any more. */
function read(file) {
  try {
    return readFileSync(file, 'utf8');
  } catch {
    return '';
  }
}

function takeLock(lock) {
  mkdirSync(path.dirname(lock), { recursive: true });
  try {
    writeFileSync(lock, String(process.pid), { flag: 'wx' });
  } catch (error) {
    if (error.code !== 'EEXIST') throw error;
    return false;
  }
  // Another start may be removing it in this moment, in the belief that it is still the interrupted one's.
  pause(settleMs);
  return read(lock) === String(process.pid);
}

function waitForLock(lock) {
  if (takeLock(lock)) return;
  console.log('[setup] Waiting for another start, which is setting things up');
  do {
    pause(waitMs);
    const owner = Number(read(lock));
    // Who was interrupted has left the lock behind.
    if (owner && !isRunning(owner)) rmSync(lock, { force: true });
  } while (!takeLock(lock));
}

/**
 * Does work that is not done yet: the stamp beside its result then holds `wanted`. Two starts at the same time
 * take turns, so that the second finds the work done.
 */
export function keepCurrent(stamp, wanted, work, lock = inRoot('dist/setup.lock')) {
  if (read(stamp) === wanted) return;
  waitForLock(lock);
  // Ctrl+C reaches the program that works here, too. It cleans up, and until then the lock must hold.
  const waitForEnd = () => {};
  process.on('SIGINT', waitForEnd);
  try {
    if (read(stamp) === wanted) return;
    work();
    writeFileSync(stamp, wanted);
  } finally {
    process.off('SIGINT', waitForEnd);
    rmSync(lock, { force: true });
  }
}
