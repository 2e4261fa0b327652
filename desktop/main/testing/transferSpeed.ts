import { execFile, spawn } from 'node:child_process';
import { once } from 'node:events';
import { promisify } from 'node:util';

const megabyte = 1024 ** 2;

/** The lab in a process of its own, so that it takes no time from what is measured. */
export async function startLabProcess() {
  const lab = spawn(process.execPath, ['scripts/lab.mjs', '--port', '0', '--items', '10'], {
    stdio: ['ignore', 'pipe', 'inherit'],
  });
  let output = '';
  while (!/^Panel\s+\S+/m.test(output)) output += String((await once(lab.stdout, 'data'))[0]);
  const [, baseUrl = ''] = /^Panel\s+(\S+)/m.exec(output) ?? [];
  return { baseUrl, close: () => void lab.kill() };
}

/** Megabytes a second that curl takes from an address. */
export async function measureCurl(url: string, file = '/dev/null') {
  const { stdout } = await promisify(execFile)('curl', ['-s', '-o', file, '-w', '%{speed_download}', url]);
  return Number(stdout) / megabyte;
}

/** What a speed comes to once everything has warmed up and the machine does little else. */
export async function takeBest(measure: () => Promise<number>) {
  let best = 0;
  for (let round = 0; round < 5; round += 1) best = Math.max(best, await measure());
  return best;
}

/** How far this process grows, in megabytes, while something runs. */
export async function watchMemory<T>(run: () => Promise<T>) {
  const before = process.memoryUsage.rss();
  let highest = before;
  const timer = setInterval(() => {
    highest = Math.max(highest, process.memoryUsage.rss());
  }, 20);
  try {
    return { result: await run(), growth: (highest - before) / megabyte };
  } finally {
    clearInterval(timer);
  }
}

export const compareSpeeds = (speed: number, reference: number, growth: number) => ({
  'of the speed without it': `${Math.round((speed / reference) * 100)} %`,
  'MB a second': Math.round(speed),
  'memory grows by': `${Math.round(growth)} MB`,
});
