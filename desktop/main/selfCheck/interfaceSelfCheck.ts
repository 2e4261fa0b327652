import { setTimeout as delay } from 'node:timers/promises';
import { bridgeGlobalName } from '@qelvo/bridge';
import type { BrowserWindow } from 'electron';

const smokeTimeoutMs = 15_000;

interface Step {
  readonly name: string;
  readonly label: string;
  /** A script that runs once in the page, before the check waits for `condition`. */
  readonly action?: string;
  readonly condition: string;
}

const checkedOperations = [
  'proxyUrl',
  'openExternal',
  'windowControl',
  'mpvOpen',
  'recordingStart',
  'recordingStop',
  'downloadsSnapshot',
  'downloadsSetPlaybackActive',
  'm3uChooseFile',
  'm3uDelete',
  'm3uReconcile',
];

const exists = (selector: string) => `document.querySelector(${JSON.stringify(selector)}) !== null`;
const click = (selector: string) => `document.querySelector(${JSON.stringify(selector)})?.click()`;
const hashStartsWith = (text: string) => `location.hash.startsWith(${JSON.stringify(text)})`;
const press = (init: KeyboardEventInit) =>
  `window.dispatchEvent(new KeyboardEvent('keydown', ${JSON.stringify({ ...init, bubbles: true, cancelable: true })}))`;

const steps: readonly Step[] = [
  {
    name: 'secure-preload',
    label: 'secure preload bridge',
    condition: `${JSON.stringify(checkedOperations)}.every((name) => typeof window.${bridgeGlobalName}?.[name] === 'function')`,
  },
  { name: 'persistent-sidebar', label: 'persistent sidebar', condition: exists('.desktop-sidebar') },
  {
    name: 'history-first-no-dashboard',
    label: 'history-first desktop shell',
    condition: `${hashStartsWith('#/history')} && !(${exists('[data-sidebar-id="home"]')})`,
  },
  {
    name: 'collapsible-sidebar',
    label: 'collapsible sidebar',
    action: click('.desktop-sidebar__collapse'),
    condition: exists('.desktop-sidebar--collapsed'),
  },
  {
    name: 'downloads-route',
    label: 'desktop downloads route',
    action: `${click('.desktop-sidebar__collapse')}; ${click('[data-sidebar-id="downloads"]')}`,
    condition: `${hashStartsWith('#/downloads')} && ${exists('.desktop-downloads')}`,
  },
  {
    name: 'mouse-route-navigation',
    label: 'mouse route navigation',
    action: click('[data-sidebar-id="movies"]'),
    condition: hashStartsWith('#/movies'),
  },
  {
    name: 'route-search',
    label: 'route search',
    condition: exists('.app-shell__desktop-route-search input'),
  },
  {
    name: 'global-search-shortcut',
    label: 'global search shortcut',
    action: press({ key: 'k', metaKey: true, ctrlKey: true }),
    condition: hashStartsWith('#/search'),
  },
  {
    name: 'back-shortcut',
    label: 'desktop back shortcut',
    action: `document.activeElement?.blur(); ${press({ key: 'ArrowLeft', altKey: true })}`,
    condition: `!${hashStartsWith('#/search')}`,
  },
];

const runInPage = (window: BrowserWindow, script: string) =>
  window.webContents.executeJavaScript(script, true);

export async function waitForRendererCondition(window: BrowserWindow, condition: string, label: string) {
  const startedAt = Date.now();
  while (Date.now() - startedAt < smokeTimeoutMs) {
    if (await runInPage(window, `Boolean(${condition})`)) return;
    await delay(100);
  }
  throw new Error(`Desktop smoke check timed out: ${label}`);
}

/** Tries the running interface with clicks and keys. Resolves with the names of the passed steps. */
export async function runDesktopSmokeChecks(window: BrowserWindow) {
  for (const { action, condition, label } of steps) {
    if (action) await runInPage(window, `void (() => { ${action} })()`);
    await waitForRendererCondition(window, condition, label);
  }
  return steps.map(({ name }) => name);
}
