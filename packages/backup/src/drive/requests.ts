import { asList, asRecord, type JsonRecord } from '@qelvo/catalog';
import type { StorageAdapter } from '@qelvo/library';
import { DriveApiError } from './errors';
import { isFilledText, send } from './send';
import { ensureDriveAuthToken, refuseDriveAuth } from './tokens';

export interface DriveConnection {
  readonly storage: StorageAdapter;
  readonly fetchImpl?: typeof fetch;
}

interface DriveRequest {
  readonly method?: string;
  readonly headers?: Readonly<Record<string, string>>;
  readonly body?: string;
  readonly signal?: AbortSignal;
}

const describeStatus = (status: number) => `Drive request failed (${status}).`;

/**
 * Drive also answers 403 when it is full or was asked too often, although the person is still signed in.
 * Returns Drive's message in this case, else null.
 */
async function readLimitMessage(response: Response): Promise<string | null> {
  // An answer that isn't JSON gives no reason, so the result is null.
  const { errors, message } = asRecord(asRecord(await response.json().catch(() => null)).error);
  const isLimit = asList(errors).some((entry) => {
    const { reason } = asRecord(entry);
    return typeof reason === 'string' && /(quota|limit)Exceeded$/i.test(reason);
  });
  if (!isLimit) return null;
  return isFilledText(message) ? message : describeStatus(response.status);
}

export async function authorizedDriveTextRequest(
  { storage, fetchImpl }: DriveConnection,
  url: string,
  request: DriveRequest = {},
): Promise<string> {
  const headers = { Authorization: `Bearer ${await ensureDriveAuthToken(storage)}`, ...request.headers };
  const response = await send(url, { ...request, headers }, fetchImpl);
  if (response.ok) return response.text();
  const { status } = response;
  const limitMessage = status === 403 ? await readLimitMessage(response) : null;
  if (limitMessage) throw new DriveApiError(status, limitMessage);
  if (status === 401 || status === 403)
    return refuseDriveAuth(storage, 'Drive authentication is no longer valid.');
  throw new DriveApiError(status, describeStatus(status));
}

function parseAnswer(text: string): JsonRecord {
  try {
    return text === '' ? {} : asRecord(JSON.parse(text));
  } catch {
    throw new Error('Drive returned an unreadable JSON payload.');
  }
}

export async function authorizedDriveRequest(
  connection: DriveConnection,
  url: string,
  request?: DriveRequest,
): Promise<JsonRecord> {
  const answer = parseAnswer(await authorizedDriveTextRequest(connection, url, request));
  if (!answer.error) return answer;
  // Even an answer with status 200 can contain an error. It must not be read as "no backups", "no folder yet"
  // or "deleted".
  const complaint = [answer.error, asRecord(answer.error).message].find(isFilledText);
  throw new DriveApiError(200, complaint ?? describeStatus(200));
}
