import { appendFileSync, existsSync, mkdirSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import path from 'node:path';
import type { Lab } from '@qelvo/lab';
import type { Page } from 'playwright-core';
import { type DrivenApp, openApp, parseKeys } from '../../scripts/drive.mjs';
import { importPlaylist, importProvider } from '../../scripts/tools/provider.mjs';
import { waitUntilPlaying } from './player';

/** How long a condition may take to come true. Generous, because the machine may be busy. */
const conditionTimeoutMs = 30_000;

export interface AppOptions {
  /**
   * False leaves the variables `VITE_QELVO_…` of the build empty. The app then has no film database and no
   * web service.
   */
  readonly hasSettings?: boolean;
  /** The size of the display, "1440x900" unless given. */
  readonly size?: string;
  /** True if windows have title bars. Otherwise the window fills the display. */
  readonly hasFrames?: boolean;
  /** Environment variables for the app, such as `{ LANGUAGE: 'de' }`. */
  readonly env?: Readonly<Record<string, string>>;
}

export type App = Awaited<ReturnType<typeof launchApp>>;

/** Resolves once the page has drawn what the last input changed. */
const waitForDrawing = (page: Page) =>
  page.evaluate(() => new Promise((resolve) => requestAnimationFrame(() => requestAnimationFrame(resolve))));

/**
 * Starts the app with an empty profile. Every uncaught error of the page or the main process is added to
 * `errors`.
 */
export async function launchApp(lab: Lab, options: AppOptions, errors: string[]) {
  const folder = mkdtempSync(path.join(tmpdir(), 'qelvo-journey-'));
  const downloadsFolder = path.join(folder, 'Downloads');
  const dialogAnswers = path.join(folder, 'dialogAnswers');
  const openedLog = path.join(folder, 'opened');
  mkdirSync(downloadsFolder);
  // Tells the app where downloads go, so that none lands in the developer's own folder.
  writeFileSync(path.join(folder, 'user-dirs.dirs'), `XDG_DOWNLOAD_DIR="${downloadsFolder}"\n`);
  // In tests, the app reads the answers to its file dialogs from this file. No answer means that a dialog is
  // cancelled.
  writeFileSync(dialogAnswers, '');

  const log: string[] = [];

  async function watch(page: Page) {
    const notePageError = (error: Error) => errors.push(`Page: ${error.stack || error.message}`);
    page.setDefaultTimeout(conditionTimeoutMs);
    page.on('pageerror', notePageError);
    // An error while drawing causes no `pageerror`, because the app catches and logs it.
    page.on('console', (message) => {
      log.push(message.text());
      if (message.text().startsWith('[shell] drawing failed')) errors.push(`Page: ${message.text()}`);
    });
    (await page.pageErrors()).forEach(notePageError);
  }

  async function open(env: AppOptions['env']) {
    const opened = await openApp({
      isBuilt: true,
      lab: options.hasSettings === false ? null : lab,
      profile: path.join(folder, 'profile'),
      size: options.size,
      hasFrames: options.hasFrames,
      env: {
        XDG_CONFIG_HOME: folder,
        QELVO_DIALOG_ANSWERS: dialogAnswers,
        QELVO_OPENED_LOG: openedLog,
        ...env,
      },
    });
    await watch(opened.page);
    return opened;
  }

  async function close() {
    await driven.close();
    // After an uncaught error, the main process exits with another code than 0.
    const code = await driven.exited;
    if (code !== 0) errors.push(`The host ended with code ${code}:\n${driven.errorOutput().slice(-3000)}`);
  }

  let driven: DrivenApp = await open(options.env);
  const waitForShell = () => driven.page.locator('[data-sidebar-id]').first().waitFor({ state: 'attached' });

  const app = {
    lab,
    /** A temporary folder for the test's own files. */
    folder,
    downloadsFolder,

    /** Playwright's page. `restart` and `crashPage` replace it with a new one. */
    get page() {
      return driven.page;
    },
    /** The name of the X display on which the app runs, for example ":7". */
    get display() {
      return driven.display;
    },

    /** Goes to a route such as "#/movies". */
    async goto(hash: string) {
      await driven.page.evaluate((next) => {
        location.hash = next;
      }, hash);
      await waitForDrawing(driven.page);
    },

    /** Presses keys such as "Down Down Enter Esc", and waits after each until the page has been drawn. */
    async press(keys: string) {
      for (const key of parseKeys(keys)) {
        const { keyboard } = driven.page;
        // `keyboard.press` releases a key only after the page has answered. On a busy machine that would make
        // a long press of Enter, which opens a menu.
        await (key === 'Enter' ? Promise.all([keyboard.down(key), keyboard.up(key)]) : keyboard.press(key));
        await waitForDrawing(driven.page);
      }
    },

    /** Returns the label or the text of the focused element, or null when no element has the focus. */
    focused: () =>
      driven.page.evaluate(() => {
        const element = document.activeElement;
        if (!element || element === document.body) return null;
        return element.getAttribute('aria-label') ?? element.textContent;
      }),

    /** Imports the lab's Xtream account or its M3U list. The app then shows the Providers page. */
    async addProvider(kind: 'panel' | 'playlist', name?: string) {
      if (kind === 'panel') await importProvider(app, { ...lab.panel, name });
      else await importPlaylist(app, { url: lab.m3uUrl, name });
      await waitForShell();
    },

    /** Waits until the native player's clock runs, and returns its position in seconds. */
    waitUntilPlaying: () => waitUntilPlaying(driven.page, conditionTimeoutMs),

    /** The next file or folder dialog will return this path. */
    answerDialog: (chosenPath: string) => appendFileSync(dialogAnswers, `${chosenPath}\n`),

    /** Returns the URLs and paths that the app has opened in other programs. */
    listOpened: () => (existsSync(openedLog) ? readFileSync(openedLog, 'utf8').trim().split('\n') : []),

    /** Returns all that the page has logged, and what the main process has logged since its last start. */
    readLog: () => [...log, driven.output(), driven.errorOutput()].join('\n'),

    /** Returns the errors so far and clears them, so that they don't fail the test. */
    takeErrors: () => errors.splice(0),

    /**
     * Quits the app and starts it again with the same profile. While the player's window is open, use this
     * instead of `page.reload()`, which would never end.
     */
    async restart(env = options.env) {
      await close();
      driven = await open(env);
      await waitForShell();
    },

    /** Ends the process of the page, and waits until the app has loaded the page again. */
    async crashPage() {
      await driven.crashPage();
      await watch(driven.page);
    },

    /** Kills the app in the middle of whatever it does, and starts again on the same profile. */
    async killAndRestart() {
      await driven.kill();
      driven = await open(options.env);
      await waitForShell();
    },

    /** Starts the app once more while it runs. */
    startAgain: () => driven.startAgain(),

    /** Saves a screenshot of the real window, video included. */
    picture: (file: string) => driven.picture(file),
    waitForShell,
    close,
  };
  return app;
}
