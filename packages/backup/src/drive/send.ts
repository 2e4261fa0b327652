/** Long enough for a large backup on a slow line. Without it, a silent server would block all backups for good. */
const requestTimeoutMs = 120_000;

/** Drive and the pairing service let pages in directly, so no request goes through the host's proxy. */
export const send = (url: string, request: RequestInit = {}, fetchImpl = fetch): Promise<Response> =>
  fetchImpl(url, { ...request, signal: AbortSignal.timeout(requestTimeoutMs) });

export const postJson = (value: unknown) => ({
  method: 'POST',
  headers: { 'Content-Type': 'application/json' },
  body: JSON.stringify(value),
});

export const isFilledText = (value: unknown): value is string => typeof value === 'string' && value !== '';
