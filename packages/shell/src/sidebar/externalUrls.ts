/**
 * Opens a URL outside the application, without waiting for the system's answer. Returns false only for an
 * empty URL.
 */
export function openExternalUrl(url: string): boolean {
  if (!url) return false;
  const bridge = window.qelvoDesktop;
  if (bridge) bridge.openExternal(url).catch(() => undefined);
  else window.open(url, '_blank', 'noopener,noreferrer');
  return true;
}

/** Opens a URL outside the application. Resolves with false if the system couldn't open it. */
export async function openExternalUrlWithResult(url: string): Promise<boolean> {
  const bridge = window.qelvoDesktop;
  if (!url || !bridge) return openExternalUrl(url);
  try {
    return await bridge.openExternal(url);
  } catch {
    return false;
  }
}
