/*
 * Drives a bundled test program through Playwright and checks it from two sides: by evaluating
 * scripts in its page, and by reading the JSON lines that the program prints. The setup builds the
 * program, its bridge and its page script into a temporary folder, then opens one app that the
 * tests share. Their order therefore matters: early tests rely on an untouched output, and the
 * last one closes the window and ends the program.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import { mkdirSync, mkdtempSync, rmSync, symlinkSync, writeFileSync } from 'node:fs';
import { createServer, type IncomingHttpHeaders } from 'node:http';
import type { AddressInfo } from 'node:net';
import { tmpdir } from 'node:os';
import path from 'node:path';
import { afterAll, test as anyTest, beforeAll, expect, vi } from 'vitest';
import { bundle, onStandIn } from '../../scripts/build.mjs';
import { type DrivenApp, openApp } from '../../scripts/drive.mjs';
import { hostBindingName } from './messages';

const folder = mkdtempSync(path.join(tmpdir(), 'qelvo-stand-in-'));
const profile = path.join(folder, 'profile');
const script = path.join(folder, 'host.js');
let app: DrivenApp;

const eventually = (check: () => void) => vi.waitFor(check, { timeout: 20_000 });

/**
 * Parses the program's output, one JSON value per line. Any other text there makes this throw.
 */
const heard = () =>
  app
    .output()
    .split('\n')
    .filter(Boolean)
    .map((line): unknown => JSON.parse(line));

// Reads the title in the page, because Playwright's `page.title()` may return the title of a page that is
// still loading.
const title = () => app.page.evaluate('document.title');

// The code under test replaces Electron on Linux only.
const test = anyTest.runIf(process.platform === 'linux');

beforeAll(async () => {
  mkdirSync(profile);
  // The bundled test program still loads some packages from `node_modules`.
  symlinkSync(path.resolve(import.meta.dirname, '../../node_modules'), path.join(folder, 'node_modules'));
  writeFileSync(
    path.join(folder, 'page.html'),
    '<!doctype html><title>Stand-in</title><a href="other.html">x</a>',
  );
  await Promise.all([
    bundle('desktop/chromium/testing/host.ts', script, onStandIn),
    bundle('desktop/chromium/testing/bridge.ts', path.join(folder, 'bridge.js'), {
      external: ['electron'],
      format: 'cjs',
      platform: 'browser',
    }),
    bundle('desktop/chromium/page/index.ts', path.join(folder, 'page.js'), {
      format: 'iife',
      name: 'standIn',
      platform: 'browser',
    }),
  ]);
  app = await openApp({ script, profile });
});

afterAll(async () => {
  // `app` is still undefined if the setup failed before `openApp` returned, and the folder must go
  // even then.
  await app?.close();
  rmSync(folder, { recursive: true, force: true });
});

test('carries values both ways as a structured clone does', async () => {
  // The page unpacks the answer before returning it, so the checks see plain values: the date
  // comes back as 5 and the bytes as '0,255'. The doubled backslash leaves the escape for the page
  // to read, which turns it into the line separator itself.
  const result = await app.page.evaluate(`(async () => {
    const value = { missing: undefined, numbers: [NaN, -Infinity, 0.5], at: new Date(5), bytes: new Uint8Array([0, 255]), text: '漢 \\u2028 "' };
    const { missing, numbers, at, bytes, text } = await bridge.invoke('echo', value);
    return [bridge.greeting, missing, numbers.join(), at.getTime(), bytes.join(), text, await bridge.invoke('echo')];
  })()`);
  expect(result).toEqual([
    '--greeting=hello',
    undefined,
    'NaN,-Infinity,0.5',
    5,
    '0,255',
    '漢 \u2028 "',
    undefined,
  ]);
  await expect(app.page.evaluate("bridge.invoke('refuse')")).rejects.toThrow(/'refuse': Error: Not today\./);
});

test('hears the page, but no frame within it', async () => {
  const close = JSON.stringify({ kind: 'close' });
  await app.page.evaluate(`new Promise((resolve) => {
    const frame = document.createElement('iframe');
    frame.onload = () => {
      frame.contentWindow.${hostBindingName}('${close}');
      resolve();
    };
    frame.srcdoc = 'A stranger';
    document.body.append(frame);
  })`);
  // Messages arrive in order: after this answer, the host has also received what the frame sent.
  await app.page.evaluate("bridge.invoke('echo')");
  // Holds only while nothing has been printed yet, so tests that make the host report something
  // must come later.
  expect(heard()).toEqual([]);
});

test('asks the host before the page leaves or opens a window', async () => {
  await app.page.evaluate("location.href = 'http://127.0.0.1:9/away'; window.open('http://127.0.0.1:9/new')");
  await eventually(() => {
    expect(heard()).toContainEqual(['leave', 'http://127.0.0.1:9/away']);
    expect(heard()).toContainEqual(['open', 'http://127.0.0.1:9/new']);
  });
  expect(await title()).toBe('Stand-in');
  // A new window may exist for a moment before it is gone, hence the repeated check.
  await eventually(() => expect(app.page.context().pages()).toHaveLength(1));
});

test("applies the host's header rules to the page's requests", async () => {
  let received: IncomingHttpHeaders = {};
  // The answer comes from another origin without an Access-Control-Allow-Origin header, so under
  // plain CORS rules the page couldn't read 'abc'.
  const server = createServer(({ headers }, response) => {
    received = headers;
    response.writeHead(206, { 'content-range': 'bytes 2-4/9' }).end('abc');
  });
  // Port 0 lets the system pick a free port, which is known only once the server listens.
  await once(server.listen(0, '127.0.0.1'), 'listening');
  const { port } = server.address() as AddressInfo;
  const text = await app.page.evaluate(`fetch('http://127.0.0.1:${port}/').then((answer) => answer.text())`);
  server.close();
  expect(text).toBe('abc');
  expect(received['x-asked-by']).toBe('host');
});

/** Starts the test program again, on the same display, and returns its exit code. */
async function startAnother(folder: string, argument = '', env: Record<string, string> = {}) {
  const host = spawn(process.execPath, [script, `--user-data-dir=${folder}`, argument], {
    env: { ...process.env, DISPLAY: app.display, ...env },
  });
  const [code] = await once(host, 'exit');
  return code;
}

test('reports a second start to the first and ends it', async () => {
  // The same profile folder makes this a second start. The next test passes `folder` instead, so
  // its program gets as far as launching Chromium.
  expect(await startAnother(profile, 'from-second')).toBe(0);
  await eventually(() => expect(heard()).toContainEqual(['second start', 'from-second']));
});

test.each(['/bin/false', '/no/such/program'])('fails when Chromium is %s', async (program) => {
  // `/bin/false` starts but ends at once, while the other path can't be started at all. Both must
  // lead to exit code 1.
  expect(await startAnother(folder, '', { QELVO_CHROMIUM: program })).toBe(1);
});

test('lets the host refuse a close, and ends with the last window', async () => {
  await app.page.evaluate('window.close()');
  await eventually(() => expect(heard()).toContainEqual(['close']));
  expect(await title()).toBe('Stand-in');
  // Not awaited, because the page may vanish before it answers. The rejection that this causes is
  // swallowed, and the exit code decides the test.
  app.page.evaluate('window.close()').catch(() => {});
  expect(await app.exited).toBe(0);
});
