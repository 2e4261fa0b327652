import { existsSync, mkdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import { inRoot } from './paths.mjs';

const lock = inRoot('dist/setup.lock');
const pauseMs = 200;

function isRunning(pid) {
  try {
    process.kill(pid, 0);
    return true;
  } catch (error) {
    return error.code === 'EPERM';
  }
}

const read = (file) => (existsSync(file) ? readFileSync(file, 'utf8') : '');

function takeLock() {
  mkdirSync(path.dirname(lock), { recursive: true });
  try {
    writeFileSync(lock, String(process.pid), { flag: 'wx' });
    return true;
  } catch (error) {
    if (error.code !== 'EEXIST') throw error;
    return false;
  }
}

function waitForLock() {
  if (takeLock()) return;
  console.log('[setup] Waiting for another start, which is setting things up');
  do {
    Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, pauseMs);
    const owner = Number(read(lock));
    // Who was interrupted has left the lock behind.
    if (owner && !isRunning(owner)) rmSync(lock, { force: true });
  } while (!takeLock());
}

/**
 * Does work that is not done yet: the stamp beside its result then holds `wanted`. Two starts at the same time
 * take turns, so that the second finds the work done.
 */
export function keepCurrent(stamp, wanted, work) {
  if (read(stamp) === wanted) return;
  waitForLock();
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
