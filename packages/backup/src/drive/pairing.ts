import { asRecord, type JsonRecord } from '@qelvo/catalog';
import { DriveApiError } from './errors';
import { isFilledText, postJson, send } from './send';

// To sign in to Google Drive, the person opens `pairUrl` in a browser. The app then gets the access token
// from the web service that made this URL.

export interface DrivePairingSession {
  readonly pairingId: string;
  readonly pairUrl: string;
}

/**
 * The pairing service's answer. Once its `status` is "completed", it also has `accessToken`, and `expiresAt`
 * or `expiresIn`.
 */
export type DrivePairingStatus = JsonRecord;

interface PairingService {
  /** The URL of the pairing service, without a slash at its end. */
  readonly baseUrl: string;
  readonly fetchImpl?: typeof fetch;
}

const resolveDefaultDrivePairingDeviceInfo = () => ({
  name: 'TV Device',
  type: 'tv',
  platform: globalThis.navigator?.userAgent || 'TV',
});

async function readAnswer(response: Response, failure: string): Promise<JsonRecord> {
  // The error of `response.json` is dropped, because its message would quote the answer, which can contain
  // the token.
  const answer: unknown = response.ok ? await response.json().catch(() => undefined) : undefined;
  if (answer === undefined) throw new DriveApiError(response.status, failure);
  return asRecord(answer);
}

export async function createDrivePairingSession(service: PairingService): Promise<DrivePairingSession> {
  const failure = 'Failed to create Drive pairing session.';
  const request = postJson({ deviceInfo: resolveDefaultDrivePairingDeviceInfo(), redirect: false });
  const response = await send(`${service.baseUrl}/api/drive/pairing/create`, request, service.fetchImpl);
  const { pairingId, pairUrl } = await readAnswer(response, failure);
  if (!isFilledText(pairingId) || !isFilledText(pairUrl)) throw new DriveApiError(response.status, failure);
  return { pairingId, pairUrl };
}

export async function getDrivePairingStatus(
  input: PairingService & Pick<DrivePairingSession, 'pairingId'>,
): Promise<DrivePairingStatus> {
  const url = `${input.baseUrl}/api/drive/pairing/status?pairingId=${encodeURIComponent(input.pairingId)}`;
  return readAnswer(await send(url, {}, input.fetchImpl), 'Failed to read Drive pairing status.');
}

/**
 * True while the person can still complete the sign-in. Every other status means that it has succeeded or
 * failed.
 */
export const isPairingOpen = ({ status }: DrivePairingStatus): boolean =>
  status === 'pending' || status === 'created' || status === 'waiting';
