import type { CatalogErrorCode, FetchImplementation } from '../contracts';
import { parseJsonInPieces } from './json';
import { runInSlices } from './slices';

/** How one client words its failures. */
export interface RequestFailures {
  readonly ErrorType: new (code: CatalogErrorCode, message: string, details?: unknown) => Error;
  readonly describeNetworkFailure: (failure: unknown) => string;
  readonly unreadableMessage: string;
}

export interface RequestInput {
  readonly url: string;
  readonly method?: 'GET' | 'HEAD';
  readonly headers?: Readonly<Record<string, string>>;
  /** For the answer's head, and then for every pause in its body; 0 or less sets no limit. */
  readonly timeoutMs: number;
  /** The platform's own fetch when absent. */
  readonly fetchImpl?: FetchImplementation | undefined;
}

export interface TimedResponse {
  readonly status: number;
  readonly headers: Pick<Headers, 'get'>;
  /** The body as it arrives. Leaving the loop early ends the transfer. */
  readonly readText: () => AsyncGenerator<string, void>;
}

/** The address when it is an absolute http or https one, else null. */
export const parseHttpAddress = (value: string): URL | null => {
  const url = URL.parse(value.trim());
  return url?.protocol === 'http:' || url?.protocol === 'https:' ? url : null;
};

/** The failure's own message, unless it has none. */
export const resolveNetworkErrorMessage = (
  failure: unknown,
  fallback = 'Could not reach the provider server.',
): string => (failure instanceof Error && failure.message.trim() ? failure.message : fallback);

/** The requests of one client: same rules for all, each with its own error type and texts. */
export const createRequests = ({ ErrorType, describeNetworkFailure, unreadableMessage }: RequestFailures) => {
  const resolveFetchImplementation = (fetchImpl?: unknown): FetchImplementation => {
    if (typeof fetchImpl === 'function') return fetchImpl as FetchImplementation;
    if (typeof globalThis.fetch === 'function') return globalThis.fetch;
    throw new ErrorType('network', 'Fetch is unavailable on this platform.');
  };

  /** The address, when it is an absolute http or https one. */
  const parseHttpUrl = (value: string): URL => {
    const url = parseHttpAddress(value);
    if (!url) throw new ErrorType('invalid_url', `Invalid URL: ${value}`);
    return url;
  };

  const withinTime = async <Value>(work: Promise<Value>, timeoutMs: number, controller: AbortController) => {
    if (!(timeoutMs > 0)) return work;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const timeout = new Promise<never>((_, reject) => {
      timer = setTimeout(() => {
        reject(new ErrorType('network', 'The request timed out.'));
        controller.abort();
      }, timeoutMs);
    });
    try {
      return await Promise.race([work, timeout]);
    } finally {
      clearTimeout(timer);
    }
  };

  /** One HTTP request; resolves to the answer whatever its status. */
  const request = async (input: RequestInput): Promise<TimedResponse> => {
    const { url, method = 'GET', headers, timeoutMs } = input;
    const fetchImpl = resolveFetchImplementation(input.fetchImpl);
    const controller = new AbortController();

    async function* readText(body: Response['body']) {
      if (!body) return;
      const reader = body.getReader();
      const decoder = new TextDecoder();
      try {
        for (;;) {
          const { done, value } = await withinTime(reader.read(), timeoutMs, controller);
          if (done) break;
          yield decoder.decode(value, { stream: true });
        }
        yield decoder.decode();
      } finally {
        controller.abort();
      }
    }

    try {
      const sent = fetchImpl(url, { method, ...(headers && { headers }), signal: controller.signal });
      const response = await withinTime(sent, timeoutMs, controller);
      return { status: response.status, headers: response.headers, readText: () => readText(response.body) };
    } catch (failure) {
      if (failure instanceof ErrorType) throw failure;
      throw new ErrorType('network', describeNetworkFailure(failure), failure);
    }
  };

  const assertSuccessfulResponse = ({ status }: TimedResponse) => {
    if (!isSuccessfulHttpStatus(status)) {
      throw new ErrorType('bad_response', `HTTP error ${status}`, { status });
    }
  };

  /** The body as text: whole, or up to the piece after which `isEnough` is satisfied. */
  const readTextResponse = async (response: TimedResponse, isEnough?: (text: string) => boolean) => {
    let text = '';
    try {
      for await (const piece of response.readText()) {
        text += piece;
        if (isEnough?.(text)) break;
      }
    } catch (failure) {
      if (failure instanceof ErrorType) throw failure;
      throw new ErrorType('unreadable_data', unreadableMessage, failure);
    }
    return text;
  };

  const readJsonResponse = async (response: TimedResponse): Promise<unknown> => {
    const text = await readTextResponse(response);
    try {
      return await runInSlices(parseJsonInPieces(text));
    } catch (failure) {
      throw new ErrorType('unreadable_data', unreadableMessage, failure);
    }
  };

  return { parseHttpUrl, request, assertSuccessfulResponse, readTextResponse, readJsonResponse };
};

export const isSuccessfulHttpStatus = (status: number) => status >= 200 && status <= 299;
