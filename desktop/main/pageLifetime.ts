import type { WebContents } from 'electron';

const endings = ['destroyed', 'did-navigate', 'render-process-gone'] as const;

/**
 * Watches the page that a web view shows now. `signal` aborts when this page is gone: closed, reloaded or
 * crashed.
 */
export function followPage(webContents: WebContents) {
  const gone = new AbortController();
  const end = () => {
    stop();
    gone.abort();
  };
  const stop = () => {
    for (const event of endings) webContents.off(event as 'destroyed', end);
  };
  for (const event of endings) webContents.on(event as 'destroyed', end);
  return { signal: gone.signal, stop };
}

export type PageLifetime = ReturnType<typeof followPage>;
