/*
 * Offers Electron's web contents on top of a Chromium page that is controlled over the DevTools
 * protocol. Protocol events become Electron events. Messages travel as encoded texts: the page
 * calls a binding, and the host evaluates a call of the page's receiver function. `loadURL` and
 * `executeJavaScript` wait until `attach` is done, while messages are dropped as long as there is
 * no browser or no document. Each new main document has a new context id, to which later messages
 * go, and is told the current guards.
 */
import { EventEmitter } from 'node:events';
import { readFileSync } from 'node:fs';
import path from 'node:path';
import { pathToFileURL } from 'node:url';
import type { WebContents as ElectronContents, WebPreferences } from 'electron';
import type { Browser } from './browser';
import type { ElectronPart } from './electronPart';
import { createEvent } from './event';
import { answerPage } from './ipcMain';
import {
  type Guards,
  type HeldKey,
  type HostMessage,
  hostBindingName,
  type PageMessage,
  type PageProcess,
  pageReceiverName,
} from './messages';
import { applySessionRules, defaultSession } from './session';
import { decode, encode } from './wire';

type WindowOpenHandler = (details: { url: string }) => { action: 'allow' | 'deny' };

/**
 * The first object gets id 1, and no id is used twice in this process.
 */
let lastId = 0;

/**
 * Returns the script that runs before the page's own scripts. It consists of `page.js`, which replaces
 * Electron in the page, and the bridge script.
 */
function buildPageScript({ preload, additionalArguments = [] }: WebPreferences) {
  // Without a preload script, the page gets neither `page.js` nor a bridge.
  if (!preload) return '';
  const standIn = readFileSync(path.join(import.meta.dirname, 'page.js'), 'utf8');
  const bridge = readFileSync(preload, 'utf8');
  const { env, platform } = globalThis.process;
  // Only this variable is copied, so the bridge script doesn't see the rest of the environment.
  const { QELVO_PAGE_PLATFORM } = env;
  const process: PageProcess = { argv: additionalArguments, env: { QELVO_PAGE_PLATFORM }, platform };
  // The bridge is wrapped like a CommonJS module, and its `require` returns the replaced Electron
  // for any name. Chromium runs such a script in the page's frames as well, hence the test for the
  // top window. The line break after the bridge keeps a comment on its last line from swallowing
  // the closing brace.
  return `if (window === window.top) (() => {
${standIn}
((require, process, module, exports) => {${bridge}
})(() => standIn.electron, ${JSON.stringify(process)}, { exports: {} }, {});
})();`;
}

export class WebContents
  extends EventEmitter
  implements ElectronPart<ElectronContents, 'session' | 'setWindowOpenHandler'>
{
  readonly id = ++lastId;
  readonly session = defaultSession;
  readonly #preferences: WebPreferences;
  /**
   * Must stand before `#attached`. Fields are set in order, and the promise runs its function at
   * once, which replaces this empty one.
   */
  #resolveAttached: (browser: Browser | null) => void = () => {};
  readonly #attached = new Promise<Browser | null>((resolve) => {
    this.#resolveAttached = resolve;
  });
  #browser: Browser | null = null;
  #isDestroyed = false;
  /**
   * 0 means that no document can receive messages yet.
   */
  #contextId = 0;
  #url = '';
  /**
   * The URL that `loadURL` asked for, until the next navigation check uses it up.
   */
  #ownNavigation: string | null = null;
  #guards: Guards = { close: false, keys: false };
  #windowOpenHandler: WindowOpenHandler = () => ({ action: 'deny' });

  constructor(preferences: WebPreferences = {}) {
    super();
    this.#preferences = preferences;
    // The page has to ask about keys only while somebody listens for them. Before `attach`, the
    // new value is just stored, and the first document gets it later.
    const updateKeyGuard = () => this.setGuards({ keys: this.listenerCount('before-input-event') > 0 });
    // 'newListener' is emitted before the new listener is counted, so the count is read a moment later.
    this.on('newListener', () => queueMicrotask(updateKeyGuard));
    this.on('removeListener', () => queueMicrotask(updateKeyGuard));
  }

  /** Connects this object to the page of `browser`, and then lets the page run its scripts. */
  async attach(browser: Browser) {
    const { page, targetId } = browser;
    this.#browser = browser;
    page.on('Runtime.executionContextCreated', ({ context }) => {
      const { frameId, isDefault } = context.auxData as { frameId?: string; isDefault?: boolean };
      // The main frame has the same id as the target. Contexts of inner frames or isolated worlds
      // must not replace `#contextId`, or messages would go to them.
      if (frameId !== targetId || !isDefault) return;
      this.#contextId = context.id;
      // A new document knows nothing of guards that were sent to the one before it.
      this.#post({ kind: 'guards', guards: this.#guards });
    });
    page.on('Runtime.bindingCalled', ({ name, payload, executionContextId }) => {
      // Frames inside the page can send messages too, but the app must not listen to them.
      if (name !== hostBindingName || executionContextId !== this.#contextId) return;
      void this.#receive(decode(payload) as PageMessage, executionContextId);
    });
    page.on('Page.frameNavigated', ({ frame }) => {
      // Chromium starts with an empty page, a data: URL. Electron has no event for that.
      if (frame.id !== targetId || frame.url.startsWith('data:')) return;
      this.#url = frame.url + (frame.urlFragment ?? '');
      this.emit('did-navigate', {}, this.#url);
    });
    page.on('Page.navigatedWithinDocument', ({ frameId, url }) => {
      if (frameId === targetId) this.#url = url;
    });
    page.on('Page.loadEventFired', () => {
      // `#url` is still empty when the starting page loads, so that load isn't reported.
      if (this.#url) this.emit('did-finish-load');
    });
    page.on('Page.windowOpen', ({ url }) => {
      // Whatever the handler answers, the new page is closed by the listener for
      // 'Target.attachedToTarget' below, because it has an opener.
      this.#windowOpenHandler({ url });
    });
    page.on('Inspector.targetCrashed', () =>
      this.emit('render-process-gone', {}, { reason: 'crashed', exitCode: 0 }),
    );
    browser.connection.on('Target.attachedToTarget', ({ sessionId, targetInfo }) => {
      if (targetInfo.openerId) {
        void browser.connection.send('Target.closeTarget', { targetId: targetInfo.targetId }).catch(() => {});
        return;
      }
      // New workers, and frames from other sites, run only after this command.
      if (targetInfo.targetId !== targetId) {
        void browser.connection
          .session(sessionId)
          .send('Runtime.runIfWaitingForDebugger')
          .catch(() => {});
      }
    });
    // All of this must be in place before the command below lets the page run. Otherwise its first
    // document could load without the binding, the bridge or the request rules.
    await Promise.all([
      page.send('Page.enable'),
      page.send('Runtime.enable'),
      this.setBackground(null),
      page.send('Runtime.addBinding', { name: hostBindingName }),
      page.send('Page.addScriptToEvaluateOnNewDocument', { source: buildPageScript(this.#preferences) }),
      applySessionRules(browser.connection, {
        webContentsId: this.id,
        mainFrameId: targetId,
        allowsNavigation: (url) => this.#allowsNavigation(url),
      }),
    ]);
    await page.send('Runtime.runIfWaitingForDebugger');
    // From here on, waiting calls of `loadURL` and `executeJavaScript` continue.
    this.#resolveAttached(browser);
  }

  async loadURL(url: string) {
    const browser = await this.#attached;
    // The object was destroyed before it had a page. This call then ends quietly, while
    // `executeJavaScript` throws.
    if (!browser) return;
    // Set before the command is sent, because the request is checked before the load can finish.
    this.#ownNavigation = url;
    // Listens before navigating, since the load event may arrive together with the answer to the
    // command.
    const loaded = new Promise((resolve) => this.once('did-finish-load', resolve));
    const { errorText } = await browser.page.send('Page.navigate', { url });
    if (errorText) throw new Error(`${errorText} loading '${url}'`);
    await loaded;
  }

  loadFile(file: string, { hash }: { hash?: string } = {}) {
    // A `#` in the file name is escaped here, so only `hash` can become the fragment.
    const url = pathToFileURL(path.resolve(file));
    if (hash) url.hash = hash;
    return this.loadURL(url.href);
  }

  reload() {
    this.#browser?.page.send('Page.reload').catch(() => {});
  }

  async executeJavaScript(code: string, userGesture = false): Promise<unknown> {
    const browser = await this.#attached;
    if (!browser) throw new Error('The page has no content.');
    const { result, exceptionDetails } = await browser.page.send('Runtime.evaluate', {
      expression: code,
      awaitPromise: true,
      returnByValue: true,
      userGesture,
    });
    if (!exceptionDetails) return result.value;
    // A thrown value without a description, such as a plain string, leaves only the general text.
    const text = exceptionDetails.exception?.description ?? exceptionDetails.text;
    // Keeps just the message: "Error: Not today." followed by lines such as "    at f
    // (page.js:3:5)" becomes "Not today."
    throw new Error(text.replace(/^Error: /, '').replace(/\n\s+at [\s\S]*$/, ''));
  }

  send(channel: string, ...values: unknown[]) {
    // Nothing is queued. An event sent before the first document exists is lost.
    this.#post({ kind: 'event', channel, values });
  }

  setWindowOpenHandler(handler: WindowOpenHandler) {
    this.#windowOpenHandler = handler;
  }

  getURL = () => this.#url;
  isDestroyed = () => this.#isDestroyed;

  /** Sets whether the page must ask the main process before it closes the window or handles certain keys. */
  setGuards(change: Partial<Guards>) {
    const next = { ...this.#guards, ...change };
    // This runs for every listener that is added or removed, so an unchanged pair sends nothing.
    if (next.close === this.#guards.close && next.keys === this.#guards.keys) return;
    this.#guards = next;
    this.#post({ kind: 'guards', guards: next });
  }

  /** Sets the colour behind the page. Null stands for black. */
  async setBackground(color: { r: number; g: number; b: number; a: number } | null) {
    this.#post({ kind: 'see-through', isEnabled: color !== null });
    // Chromium's own default is white. `attach` passes null, so black is set before the page runs.
    const black = { r: 0, g: 0, b: 0, a: 1 };
    await this.#browser?.page
      .send('Emulation.setDefaultBackgroundColorOverride', { color: color ?? black })
      .catch(() => {});
  }

  markDestroyed() {
    if (this.#isDestroyed) return;
    this.#isDestroyed = true;
    this.#browser = null;
    // Releases calls that still wait for a page. After `attach` has finished, this does nothing,
    // because a promise settles only once.
    this.#resolveAttached(null);
    this.emit('destroyed');
  }

  #allowsNavigation(url: string) {
    const isOwn = url === this.#ownNavigation;
    // Cleared whether it matches or not, so it excuses one navigation at most. After `loadURL` of
    // a page, a link to the same URL emits 'will-navigate' again.
    this.#ownNavigation = null;
    if (isOwn) return true;
    const event = createEvent({ url });
    this.emit('will-navigate', event, url);
    // `emit` calls the listeners synchronously, so a listener must prevent the navigation before
    // its first `await`.
    return !event.defaultPrevented;
  }

  #post(message: HostMessage) {
    this.#postText(encode(message), this.#contextId);
  }

  #postText(text: string, contextId: number) {
    if (!this.#browser || !contextId) return;
    // The text is already JSON. The second `JSON.stringify` makes it a string literal within the
    // expression, and `?.` skips pages that have no receiver.
    const expression = `window.${pageReceiverName}?.(${JSON.stringify(text)})`;
    // Fails if the document has been closed meanwhile. Then nobody waits for the message any more.
    this.#browser.page.send('Runtime.evaluate', { expression, contextId }).catch(() => {});
  }

  async #receive(message: PageMessage, contextId: number) {
    // Only the document that asked may get the answer. A document that was loaded meanwhile can have a call
    // with the same id.
    if (message.kind === 'invoke') this.#postText(await answerPage(this, message), contextId);
    else if (message.kind === 'close') this.emit('close-request');
    else this.#decideOnKey(message.key);
  }

  /**
   * Lets the app decide on a key that the page has held back. If no listener prevents it, the page
   * is told of the release and Chromium gets the same key again.
   */
  #decideOnKey(key: HeldKey) {
    const event = createEvent({});
    this.emit('before-input-event', event, { ...key, type: 'keyDown' });
    if (event.defaultPrevented || !this.#browser) return;
    this.#post({ kind: 'release-key' });
    // One bit for each modifier, as the protocol expects: Control with Shift gives 2 + 8 = 10.
    const modifiers = (key.alt ? 1 : 0) + (key.control ? 2 : 0) + (key.meta ? 4 : 0) + (key.shift ? 8 : 0);
    this.#browser.page
      .send('Input.dispatchKeyEvent', {
        type: 'rawKeyDown',
        key: key.key,
        code: key.code,
        windowsVirtualKeyCode: key.keyCode,
        modifiers,
        autoRepeat: key.isAutoRepeat,
      })
      .catch(() => {});
  }
}
