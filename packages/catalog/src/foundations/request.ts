import { parseHttpUrl as parseAddress } from '@qelvo/common';
import type { CatalogErrorCode, FetchImplementation } from '../contracts';
import { parseJson } from './json';
import { isRefusedLogin } from './panel';
import { createSlices } from './slices';

/** Response bodies are read in pieces of at most this many bytes, so that the work on one piece is short. */
const pieceBytes = 65_536;

/** The error type and the texts with which a module reports failed requests. */
export interface RequestFailures {
  readonly ErrorType: new (code: CatalogErrorCode, message: string, details?: unknown) => Error;
  readonly describeNetworkFailure: (failure: unknown) => string;
  readonly unreadableMessage: string;
}

export interface RequestInput {
  readonly url: string;
  readonly method?: 'GET' | 'HEAD';
  readonly headers?: Readonly<Record<string, string>>;
  /** The longest wait for the headers, and then for each part of the body; 0 or less sets no limit. */
  readonly timeoutMs: number;
  /** When absent, the platform's own `fetch` is used. */
  readonly fetchImpl?: FetchImplementation | undefined;
}

export interface TimedResponse {
  readonly headers: Pick<Headers, 'get'>;
  /**
   * Yields the body's text as it arrives, with short pauses in which the interface can react. If the caller
   * stops reading early, the request is aborted.
   */
  readonly readText: () => AsyncGenerator<string, void>;
}

/** Returns the failure's own message, or `fallback` when it has none. */
export const resolveNetworkErrorMessage = (
  failure: unknown,
  fallback = 'Could not reach the provider server.',
): string => (failure instanceof Error && failure.message.trim() ? failure.message : fallback);

/**
 * Makes functions that send requests. Their errors have the type and the texts that `RequestFailures` gives.
 */
export const createRequests = ({ ErrorType, describeNetworkFailure, unreadableMessage }: RequestFailures) => {
  const resolveFetchImplementation = (fetchImpl?: unknown): FetchImplementation => {
    if (typeof fetchImpl === 'function') return fetchImpl as FetchImplementation;
    if (typeof globalThis.fetch === 'function') return globalThis.fetch;
    throw new ErrorType('network', 'Fetch is unavailable on this platform.');
  };

  /** Parses an absolute http or https URL, and throws for every other text. */
  const parseHttpUrl = (value: string): URL => {
    const url = parseAddress(value);
    if (!url) throw new ErrorType('invalid_url', `Invalid URL: ${value}`);
    return url;
  };

  const withinTime = async <Value>(work: Promise<Value>, timeoutMs: number) => {
    if (!(timeoutMs > 0)) return work;
    let timer: ReturnType<typeof setTimeout> | undefined;
    const timeout = new Promise<never>((_, reject) => {
      timer = setTimeout(() => reject(new ErrorType('network', 'The request timed out.')), timeoutMs);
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

  async function* readText(body: Response['body'], timeoutMs: number, controller: AbortController) {
    if (!body) return;
    const reader = body.getReader();
    const decoder = new TextDecoder();
    const slices = createSlices();
    try {
      for (;;) {
        const { done, value } = await withinTime(readChunk(reader), timeoutMs);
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

  /** Sends one HTTP request. Throws an error unless the status is from 200 to 299. */
  const request = async (input: RequestInput): Promise<TimedResponse> => {
    const { url, method = 'GET', headers, timeoutMs } = input;
    const fetchImpl = resolveFetchImplementation(input.fetchImpl);
    const controller = new AbortController();

    try {
      const sent = fetchImpl(url, { method, ...(headers && { headers }), signal: controller.signal });
      const { status, headers: answerHeaders, body } = await withinTime(sent, timeoutMs);
      if (status < 200 || status > 299) {
        throw new ErrorType('bad_response', `HTTP error ${status}`, { status });
      }
      return { headers: answerHeaders, readText: () => readText(body, timeoutMs, controller) };
    } catch (failure) {
      controller.abort();
      if (failure instanceof ErrorType) throw failure;
      throw new ErrorType('network', describeNetworkFailure(failure), failure);
    }
  };

  /**
   * Sends a request for JSON. Throws an error if the answer isn't JSON or says that the login was refused.
   */
  const requestJson = async (input: RequestInput): Promise<unknown> => {
    const response = await request(input);
    let answer: unknown;
    try {
      answer = await parseJson(response.readText());
    } catch (failure) {
      if (failure instanceof ErrorType) throw failure;
      throw new ErrorType('unreadable_data', unreadableMessage, failure);
    }
    // A refused login must not be read as an empty list, or the next import would empty the library.
    if (isRefusedLogin(answer))
      throw new ErrorType('bad_response', 'The server refused the login.', { isLoginRefused: true });
    return answer;
  };

  return { parseHttpUrl, request, requestJson };
};
