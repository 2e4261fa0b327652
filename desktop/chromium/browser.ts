import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdirSync, writeFileSync } from 'node:fs';
import path from 'node:path';
import type { Readable, Writable } from 'node:stream';
import type { Rectangle } from 'electron';
import { listAppendedSwitches } from './commandLine';
import { findChromium, rootSwitches } from './executable.mjs';
import { type Connection, connect, type Session } from './protocol';

export interface Browser {
  readonly connection: Connection;
  readonly page: Session;
  readonly targetId: string;
  readonly pid: number;
  readonly userAgent: string;
  readonly exited: Promise<void>;
  /** Resolves when the browser's process has ended and the profile is written. */
  close(): Promise<void>;
}

/**
 * For each browser process, the function that closes it. A new process without a page isn't in `running` yet,
 * but it must be closed too when the app quits.
 */
const closers = new Set<() => Promise<void>>();
const running = new Set<Browser>();

/** Returns the Chromium that shows the app's page, or undefined while there is no page. */
export const currentBrowser = (): Browser | undefined => running.values().next().value;

export async function closeBrowsers() {
  await Promise.all([...closers].map((close) => close()));
}

const closeTimeoutMs = 3000;

// Without a URL for `--app`, Chromium opens a window with tabs. This empty page is soon replaced by the app's
// own.
const launchPage = 'data:text/html,<title>Qelvo</title><body bgcolor=black>';

const switches = [
  '--class=Qelvo',
  '--ozone-platform=x11',
  '--disable-gpu',
  '--disable-lcd-text',
  '--no-first-run',
  '--no-default-browser-check',
  '--hide-crash-restore-bubble',
  '--disable-background-networking',
  '--disable-component-update',
  '--disable-sync',
  '--disable-quic',
  '--password-store=basic',
  '--autoplay-policy=no-user-gesture-required',
  // The interface is a local file, and it must be able to load its modules from the files beside it.
  '--allow-file-access-from-files',
  '--disable-features=Translate,MediaRouter',
  '--remote-debugging-pipe',
];

// An application's window must not offer to save passwords, cards or postal addresses, as a browser does.
const preferences = {
  credentials_enable_service: false,
  autofill: { profile_enabled: false, credit_card_enabled: false },
  browser: { custom_chrome_frame: false },
};

function prepareProfile(folder: string) {
  const file = path.join(folder, 'Default', 'Preferences');
  if (existsSync(file)) return;
  mkdirSync(path.dirname(file), { recursive: true });
  writeFileSync(file, JSON.stringify(preferences));
}

/**
 * Resolves to the ids of the app window's page. The page runs no script until it gets the command
 * `Runtime.runIfWaitingForDebugger`.
 */
function firstPage(connection: Connection): Promise<{ sessionId: string; targetId: string }> {
  return new Promise((resolve) => {
    connection.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      if (targetInfo.type === 'page' && !targetInfo.openerId)
        resolve({ sessionId, targetId: targetInfo.targetId });
    });
  });
}

/**
 * The system's language as a tag such as "de-AT". By itself, Chromium tells the page this language only if
 * Chromium is translated into it.
 */
function readSystemLanguage() {
  const { LANGUAGE, LC_ALL, LC_MESSAGES, LANG } = process.env;
  const name = LANGUAGE || LC_ALL || LC_MESSAGES || LANG || '';
  return /^[a-z]{2,3}(?:_[A-Z]{2})?/.exec(name)?.[0].replace('_', '-') ?? 'en';
}

function start(profile: string, { x, y, width, height }: Rectangle): ChildProcess {
  const executable = findChromium();
  if (!executable) throw new Error('Chromium is not installed.');
  prepareProfile(profile);
  const passedOn = process.argv.filter((argument) => argument.startsWith('--remote-debugging-port='));
  return spawn(
    executable,
    [
      `--app=${launchPage}`,
      `--user-data-dir=${profile}`,
      `--window-size=${width},${height}`,
      `--window-position=${x},${y}`,
      `--accept-lang=${readSystemLanguage()}`,
      ...switches,
      ...listAppendedSwitches(),
      ...rootSwitches,
      ...passedOn,
    ],
    {
      // Chromium gets a process group of its own. Ctrl+C in a terminal then reaches only this process, which
      // closes Chromium properly.
      detached: true,
      stdio: ['ignore', 'ignore', process.env.QELVO_CHROMIUM_LOG ? 'inherit' : 'ignore', 'pipe', 'pipe'],
      env: {
        // If the session has no message bus, Chromium would start one that outlives Chromium.
        DBUS_SESSION_BUS_ADDRESS: 'disabled:',
        ...process.env,
        // Without these values Chromium shows a bar about missing API keys.
        GOOGLE_API_KEY: 'no',
        GOOGLE_DEFAULT_CLIENT_ID: 'no',
        GOOGLE_DEFAULT_CLIENT_SECRET: 'no',
      },
    },
  );
}

export async function launchBrowser(profile: string, bounds: Rectangle): Promise<Browser> {
  const child = start(profile, bounds);
  const exited = new Promise<void>((resolve) => {
    child.once('exit', () => resolve());
    // A program that can't be started emits 'error' but no 'exit'.
    child.once('error', () => resolve());
  });
  const connection = connect(child.stdio[3] as Writable, child.stdio[4] as Readable);
  const close = async () => {
    const timer = setTimeout(() => child.kill('SIGKILL'), closeTimeoutMs);
    await connection.send('Browser.close').catch(() => {});
    await exited;
    clearTimeout(timer);
  };
  closers.add(close);
  void exited.then(() => closers.delete(close));

  const attached = firstPage(connection);
  await connection.send('Target.setAutoAttach', {
    autoAttach: true,
    waitForDebuggerOnStart: true,
    flatten: true,
  });
  const { userAgent } = await connection.send('Browser.getVersion');
  const first = await Promise.race([attached, exited]);
  if (!first) throw new Error('Chromium ended before it had a window.');
  const page = connection.session(first.sessionId);
  const browser: Browser = {
    connection,
    page,
    targetId: first.targetId,
    pid: child.pid ?? 0,
    userAgent,
    exited,
    close,
  };
  running.add(browser);
  void exited.then(() => running.delete(browser));
  return browser;
}
