/**
 * Long enough to send a large backup over a slow connection. Without a limit, a server that never answers
 * would block all further backups.
 */
const requestTimeoutMs = 120_000;

/**
 * Sends a request to Google Drive, or to the web service that helps to sign in there. Both accept requests
 * from web pages, so the app's proxy isn't needed.
 */
export async function send(url: string, request: RequestInit = {}, fetchImpl = fetch): Promise<Response> {
  const timeout = AbortSignal.timeout(requestTimeoutMs);
  const signal = request.signal ? AbortSignal.any([request.signal, timeout]) : timeout;
  try {
    const response = await fetchImpl(url, { ...request, signal });
    // The body is read here too, because the connection can break in the middle of it.
    return new Response((await response.text()) || null, { status: response.status });
  } catch (cause) {
    // The browser's own messages, such as "Failed to fetch", would not help the person.
    throw new Error('The network connection was interrupted.', { cause });
  }
}

export const postJson = (value: unknown) => ({
  method: 'POST',
  headers: { 'Content-Type': 'application/json' },
  body: JSON.stringify(value),
});

export const isFilledText = (value: unknown): value is string => typeof value === 'string' && value !== '';
