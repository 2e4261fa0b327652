import type { DesktopBridge } from '@qelvo/bridge';
import { parseHttpUrl } from '@qelvo/common';

export type RequestTarget = string | URL | { readonly url: string };

export const resolveRequestUrl = (input: RequestTarget): string => {
  if (typeof input === 'string') return input;
  return 'url' in input && typeof input.url === 'string' ? input.url : String(input);
};

/**
 * True for a URL of another origin. The browser doesn't let the page read its answer, so the request goes
 * through the desktop app's proxy.
 */
export const shouldProxyDesktopRequest = (address: string): boolean => {
  const url = parseHttpUrl(address, location.href);
  return url !== null && url.origin !== location.origin;
};

const isLocalhost = (hostName: string) => ['localhost', '127.0.0.1', '::1'].includes(hostName);

/**
 * True for a URL of another origin if the page comes from a development server on this computer. That server
 * then sends the request.
 */
export const shouldProxyDevProviderRequest = (address: string): boolean => {
  if (!isLocalhost(location.hostname)) return false;
  const url = URL.parse(address);
  return url !== null && url.origin !== location.origin;
};

/** Makes the `fetch` function for all requests to providers. Undefined where the platform has no `fetch`. */
export const createDevProxyingFetch = () => {
  if (typeof globalThis.fetch !== 'function') return undefined;

  return async (input: RequestTarget, init?: RequestInit): Promise<Response> => {
    const address = resolveRequestUrl(input);
    const { qelvoDesktop: bridge } = globalThis as { readonly qelvoDesktop?: DesktopBridge };
    if (bridge && shouldProxyDesktopRequest(address)) return fetch(bridge.proxyUrl(address), init);
    if (shouldProxyDevProviderRequest(address)) {
      return fetch(`/__provider_proxy__?url=${encodeURIComponent(address)}`, init);
    }
    return fetch(input as RequestInfo | URL, init);
  };
};
