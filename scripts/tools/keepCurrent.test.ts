/*
 * Lets real processes compete in `keepCurrent` for one lock, which at first names a process that
 * has already ended.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import { expect, test } from 'vitest';

const tool = pathToFileURL(path.resolve(import.meta.dirname, 'keepCurrent.mjs')).href;

/**
 * Relative names in `text`, such as 'lock', end up in `folder`, its working directory.
 */
async function runScript(text: string, folder: string) {
  const child = spawn(process.execPath, ['--input-type=module', '-e', text], {
    cwd: folder,
    stdio: 'ignore',
  });
  const [code] = await once(child, 'exit');
  return { code, pid: child.pid };
}

test('starts at the same time do the work once, even after one that was interrupted', async () => {
  const folder = mkdtempSync(path.join(tmpdir(), 'qelvo-keep-current-'));
  const interrupted = await runScript('', folder);
  writeFileSync(path.join(folder, 'lock'), String(interrupted.pid));

  // The work takes 300 ms, longer than the 200 ms pause between attempts at the lock, so the other
  // processes have to wait.
  const start = `import { keepCurrent } from '${tool}';
    import { appendFileSync } from 'node:fs';
    keepCurrent('stamp', 'new', () => {
      appendFileSync('log', 'x');
      Atomics.wait(new Int32Array(new SharedArrayBuffer(4)), 0, 0, 300);
    }, 'lock');`;
  const starts = await Promise.all([1, 2, 3].map(() => runScript(start, folder)));
  expect(starts.map(({ code }) => code)).toEqual([0, 0, 0]);
  // Each run of the work appends one x, so 'xx' would mean that two processes did it.
  expect(readFileSync(path.join(folder, 'log'), 'utf8')).toBe('x');
});
