import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { promisify } from 'node:util';

const megabyte = 1024 ** 2;

/** Starts the test server in a process of its own, so that it doesn't slow down what is measured. */
export async function startLabProcess() {
  const lab = spawn(process.execPath, ['scripts/lab.mjs', '--port', '0', '--items', '10'], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  let output = '';
  while (!/^Panel\s+\S+/m.test(output)) output += String((await once(lab.stdout, 'data'))[0]);
  const [, baseUrl = ''] = /^Panel\s+(\S+)/m.exec(output) ?? [];
  return { baseUrl, close: () => void lab.kill() };
}

/** Measures how many megabytes a second curl reads from a URL. */
export async function measureCurl(url: string, file = '/dev/null') {
  const { stdout } = await promisify(execFile)('curl', ['-s', '-o', file, '-w', '%{speed_download}', url]);
  return Number(stdout) / megabyte;
}

type SpeedMeasure = () => Promise<number>;

const turns = 5;

/**
 * Compares the best speeds of `anchor` and `subject`. They run in turns, so that a busy moment of the machine
 * slows down both.
 */
export async function compareSpeeds(anchor: SpeedMeasure, subject: SpeedMeasure) {
  // Runs `anchor` once before the memory is measured, so that the code it loads doesn't count as the
  // subject's.
  await anchor();
  const before = process.memoryUsage.rss();
  let highest = before;
  const timer = setInterval(() => {
    highest = Math.max(highest, process.memoryUsage.rss());
  }, 20);
  let speed = 0;
  let reference = 0;
  try {
    for (let turn = 0; turn < turns; turn += 1) {
      speed = Math.max(speed, await subject());
      reference = Math.max(reference, await anchor());
    }
  } finally {
    clearInterval(timer);
  }
  return {
    'of the speed without it': `${Math.round((speed / reference) * 100)} %`,
    'MB a second': Math.round(speed),
    'memory grows by': `${Math.round((highest - before) / megabyte)} MB`,
  };
}
