/**
 * Long enough for a large backup on a slow line. Without a limit, a silent server would block all
 * further backups.
 */
const requestTimeoutMs = 120_000;

/** Drive and the pairing service accept requests from pages, so none goes through the host's proxy. */
export async function send(url: string, request: RequestInit = {}, fetchImpl = fetch): Promise<Response> {
  try {
    const response = await fetchImpl(url, { ...request, signal: AbortSignal.timeout(requestTimeoutMs) });
    // The body is read here too, because the connection may end in the middle of it.
    return new Response((await response.text()) || null, { status: response.status });
  } catch (cause) {
    // The platform's own words are "Failed to fetch" and "signal timed out".
    throw new Error('The network connection was interrupted.', { cause });
  }
}

export const postJson = (value: unknown) => ({
  method: 'POST',
  headers: { 'Content-Type': 'application/json' },
  body: JSON.stringify(value),
});

export const isFilledText = (value: unknown): value is string => typeof value === 'string' && value !== '';
