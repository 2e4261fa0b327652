import type { Guards, PageMessage } from '../messages';

const editingKeys = new Set(['a', 'c', 'v', 'x', 'y', 'z', 'insert', 'delete', 'backspace', 'home', 'end']);

/** Returns true for a browser's own shortcut, for example reload, new tab, print, find or zoom. */
function isBrowserShortcut(event: KeyboardEvent) {
  if (/^F\d+$/.test(event.key)) return true;
  if (!event.ctrlKey && !event.altKey && !event.metaKey) return false;
  const isEditing = editingKeys.has(event.key.toLowerCase()) || event.key.startsWith('Arrow');
  return event.altKey || !isEditing;
}

/** Returns true for a key that the host (the app's main process) can handle before the page gets it. */
const isHostKey = (event: KeyboardEvent) =>
  /^(F\d+|Escape)$/.test(event.key) ||
  (event.key === 'Enter' && (event.altKey || event.metaKey)) ||
  event.metaKey;

/**
 * Makes Chromium's window behave like an application's window: browser shortcuts and the context menu do
 * nothing. Closing the window and some keys can need the host's permission.
 */
export function createGuards(send: (message: PageMessage) => void) {
  let guards: Guards = { close: false, keys: false };
  let releasedKeys = 0;
  let isNavigating = false;

  const refuseShortcut = (event: KeyboardEvent) => {
    if (isBrowserShortcut(event)) event.preventDefault();
  };

  window.addEventListener(
    'keydown',
    (event) => {
      if (guards.keys && event.isTrusted && isHostKey(event)) {
        if (releasedKeys > 0) {
          releasedKeys -= 1;
        } else {
          event.preventDefault();
          event.stopImmediatePropagation();
          send({
            kind: 'key',
            key: {
              key: event.key,
              code: event.code,
              keyCode: event.keyCode,
              shift: event.shiftKey,
              control: event.ctrlKey,
              alt: event.altKey,
              meta: event.metaKey,
              isAutoRepeat: event.repeat,
            },
          });
          return;
        }
      }
      // `refuseShortcut` is added again on each key press, so that it runs after the page's own listeners.
      // They must not see the event as already prevented.
      window.removeEventListener('keydown', refuseShortcut);
      window.addEventListener('keydown', refuseShortcut);
    },
    true,
  );

  // The browser's own `close` only closes windows that a script has opened.
  window.close = () => send({ kind: 'close' });
  window.addEventListener('contextmenu', (event) => event.preventDefault());

  // Both a close and a reload fire 'beforeunload', but only a reload fires 'navigate' right before it.
  window.navigation.addEventListener('navigate', ({ destination }) => {
    isNavigating = !destination.sameDocument;
    setTimeout(() => {
      isNavigating = false;
    });
  });
  window.addEventListener('beforeunload', (event) => {
    if (guards.close && !isNavigating) event.preventDefault();
  });

  return {
    set(next: Guards) {
      guards = next;
    },
    /** Call this when the host has allowed a key and sends it again. The key then reaches the page. */
    releaseKey() {
      releasedKeys += 1;
    },
  };
}
