import type { WebContents } from 'electron';

const endings = ['destroyed', 'did-navigate', 'render-process-gone'] as const;

/**
 * Follows the page that runs in a web view now. The returned signal aborts when that page is gone, because
 * its window was closed, it was reloaded or its process crashed.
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
