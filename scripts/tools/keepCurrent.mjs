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

/** Returns the file's text, or an empty text if the file doesn't exist. */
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
  // Another process that has just seen the lock of a dead process here may now delete this new lock instead.
  // So this process checks after a pause that the lock is still its own.
  pause(settleMs);
  return read(lock) === String(process.pid);
}

function waitForLock(lock) {
  if (takeLock(lock)) return;
  console.log('[setup] Waiting for another start, which is setting things up');
  do {
    pause(waitMs);
    const owner = Number(read(lock));
    // The process that made this lock was interrupted before it could delete the lock.
    if (owner && !isRunning(owner)) rmSync(lock, { force: true });
  } while (!takeLock(lock));
}

/**
 * If the file `stamp` doesn't contain `wanted`, does `work` and then writes `wanted` into the file. If two
 * processes do this at the same time, the second waits for the first and finds the work done.
 */
export function keepCurrent(stamp, wanted, work, lock = inRoot('dist/setup.lock')) {
  if (read(stamp) === wanted) return;
  waitForLock(lock);
  // Ctrl+C also reaches the program that `work` runs. The lock must stay until that program has cleaned up.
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
