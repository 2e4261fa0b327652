import type { CatalogErrorCode, FetchImplementation } from '../contracts';
import { parseJson } from './json';
import { createSlices } from './slices';

/** Bodies are handed out in pieces of at most this many bytes, to keep the work on each short. */
const pieceBytes = 65_536;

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
  /** The body as it arrives, with time for the interface in between. Leaving the loop ends the transfer. */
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

  const readChunk = (reader: ReadableStreamDefaultReader<Uint8Array>) =>
    reader.read().catch((failure) => {
      throw new ErrorType('unreadable_data', unreadableMessage, failure);
    });

  /** One HTTP request; resolves to the answer whatever its status. */
  const request = async (input: RequestInput): Promise<TimedResponse> => {
    const { url, method = 'GET', headers, timeoutMs } = input;
    const fetchImpl = resolveFetchImplementation(input.fetchImpl);
    const controller = new AbortController();

    async function* readText(body: Response['body']) {
      if (!body) return;
      const reader = body.getReader();
      const decoder = new TextDecoder();
      const slices = createSlices();
      try {
        for (;;) {
          const { done, value } = await withinTime(readChunk(reader), timeoutMs, controller);
          if (done) break;
          for (let start = 0; start < value.length; start += pieceBytes) {
            yield decoder.decode(value.subarray(start, start + pieceBytes), { stream: true });
            if (slices.isOver()) await slices.next();
          }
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

  const readJsonResponse = async (response: TimedResponse): Promise<unknown> => {
    try {
      return await parseJson(response.readText());
    } catch (failure) {
      if (failure instanceof ErrorType) throw failure;
      throw new ErrorType('unreadable_data', unreadableMessage, failure);
    }
  };

  return { parseHttpUrl, request, assertSuccessfulResponse, readJsonResponse };
};

export const isSuccessfulHttpStatus = (status: number) => status >= 200 && status <= 299;
