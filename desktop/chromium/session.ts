import type { Protocol } from '../../node_modules/playwright-core/types/protocol';
import type { Session as BrowserSession } from './protocol';

type Headers = Record<string, string | string[]>;
interface Request {
  readonly id: number;
  readonly url: string;
  readonly method: string;
  readonly webContentsId?: number;
}
type RequestRule = (
  details: Request & { requestHeaders: Record<string, string> },
  callback: (change: { cancel?: boolean; requestHeaders?: Headers }) => void,
) => void;
type AnswerRule = (
  details: Request & { statusCode: number; responseHeaders: Record<string, string[]> },
  callback: (change: { cancel?: boolean; responseHeaders?: Headers }) => void,
) => void;
type PausedRequest = Protocol.Events['Fetch.requestPaused'];

let requestRule: RequestRule | null = null;
let answerRule: AnswerRule | null = null;
let refusesPermissions = false;

export const defaultSession = {
  webRequest: {
    /** Ignores the filter: the rule applies to every http and https request. */
    onBeforeSendHeaders(_filter: { urls: string[] }, rule: RequestRule) {
      requestRule = rule;
    },
    onHeadersReceived(_filter: { urls: string[] }, rule: AnswerRule) {
      answerRule = rule;
    },
  },
  /**
   * The handler is never called. If there is one, the page gets no permissions at all, because the app's
   * handler would refuse them all.
   */
  setPermissionRequestHandler(handler: unknown) {
    refusesPermissions = handler !== null;
  },
  setPermissionCheckHandler(handler: unknown) {
    refusesPermissions = handler !== null;
  },
};

export const session = { defaultSession };

const toList = (headers: Headers) =>
  Object.entries(headers).flatMap(([name, values]) => [values].flat().map((value) => ({ name, value })));

function groupByName(list: readonly { name: string; value: string }[]) {
  const headers: Record<string, string[]> = {};
  for (const { name, value } of list) headers[name] = [...(headers[name] ?? []), value];
  return headers;
}

export interface RequestPolicy {
  readonly webContentsId: number;
  readonly mainFrameId: string;
  /** Returns true if the page may navigate to this URL. */
  allowsNavigation(url: string): boolean;
}

/**
 * Applies the rules of `defaultSession.webRequest` to the page's requests and their answers. Also stops each
 * navigation that `policy` doesn't allow.
 */
export async function applySessionRules(browser: BrowserSession, policy: RequestPolicy) {
  const changeRequest = (event: PausedRequest) => {
    const { requestId, request } = event;
    const fail = () => browser.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    if (event.resourceType === 'Document' && event.frameId === policy.mainFrameId) {
      if (!policy.allowsNavigation(request.url + (request.urlFragment ?? ''))) return fail();
    }
    const pass = (headers?: Headers) =>
      browser.send('Fetch.continueRequest', {
        requestId,
        // Without an empty `Referer`, Chromium would add one of its own.
        ...(headers && { headers: toList({ Referer: '', ...headers }) }),
      });
    if (!requestRule || !request.url.startsWith('http')) return pass();
    return new Promise((resolve, reject) => {
      requestRule?.(
        {
          id: 0,
          url: request.url,
          method: request.method,
          webContentsId: policy.webContentsId,
          requestHeaders: { ...request.headers },
        },
        ({ cancel, requestHeaders }) => (cancel ? fail() : pass(requestHeaders)).then(resolve, reject),
      );
    });
  };

  const changeAnswer = (event: PausedRequest) => {
    const { requestId, request, responseStatusCode, responseHeaders = [] } = event;
    const fail = () => browser.send('Fetch.failRequest', { requestId, errorReason: 'Aborted' });
    // A request that failed has no headers to change.
    if (!answerRule || responseStatusCode === undefined) {
      return browser.send('Fetch.continueResponse', { requestId });
    }
    return new Promise((resolve, reject) => {
      answerRule?.(
        {
          id: 0,
          url: request.url,
          method: request.method,
          webContentsId: policy.webContentsId,
          statusCode: responseStatusCode,
          responseHeaders: groupByName(responseHeaders),
        },
        ({ cancel, responseHeaders: changed }) => {
          const answer = cancel
            ? fail()
            : browser.send('Fetch.continueResponse', {
                requestId,
                ...(changed && { responseCode: responseStatusCode, responseHeaders: toList(changed) }),
              });
          answer.then(resolve, reject);
        },
      );
    });
  };

  browser.on('Fetch.requestPaused', (event) => {
    const isAnswer = event.responseStatusCode !== undefined || event.responseErrorReason !== undefined;
    // Fails if the page has cancelled the request meanwhile. Then there is nothing left to continue.
    Promise.resolve(isAnswer ? changeAnswer(event) : changeRequest(event)).catch(() => {});
  });

  await Promise.all([
    browser.send('Fetch.enable', {
      patterns: [
        { urlPattern: '*', resourceType: 'Document', requestStage: 'Request' },
        ...(requestRule ? [{ urlPattern: 'http*', requestStage: 'Request' as const }] : []),
        ...(answerRule ? [{ urlPattern: 'http*', requestStage: 'Response' as const }] : []),
      ],
    }),
    refusesPermissions && browser.send('Browser.grantPermissions', { permissions: [] }),
  ]);
}
