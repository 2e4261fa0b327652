import { isRecord } from '@qelvo/common';
import type { ProviderDraft } from '../draft';
import { qrCodeCapacity } from './qrCode';

/** The two forms that can be filled on a phone. */
export type ProviderQrFormType = 'xtream' | 'url';
export type ProviderQrStatus = 'pending' | 'ready' | 'consumed' | 'expired' | 'invalid';

interface ProviderQrSession {
  readonly sessionId: string;
  /** The URL that the phone opens. */
  readonly pairUrl: string;
}

export interface ProviderQrAnswer {
  readonly status: ProviderQrStatus;
  /** Null when the service's answer doesn't name a form. */
  readonly formType: ProviderQrFormType | null;
  readonly fields: unknown;
}

const statuses: Readonly<Record<string, ProviderQrStatus>> = {
  pending: 'pending',
  created: 'pending',
  waiting: 'pending',
  ready: 'ready',
  completed: 'ready',
  consumed: 'consumed',
  expired: 'expired',
  failed: 'expired',
  denied: 'expired',
  cancelled: 'expired',
};
const formTypes: Readonly<Record<string, ProviderQrFormType>> = {
  xtream: 'xtream',
  xcode: 'xtream',
  url: 'url',
  ul: 'url',
};

const toKeyword = (value: unknown) =>
  String(value ?? '')
    .trim()
    .toLowerCase();
const lookUp = <Value>(table: Readonly<Record<string, Value>>, value: unknown) => {
  const keyword = toKeyword(value);
  return Object.hasOwn(table, keyword) ? table[keyword] : undefined;
};

const normalizeProviderQrStatus = (value: unknown) => lookUp(statuses, value) ?? 'invalid';
const normalizeProviderQrFormType = (value: unknown) => lookUp(formTypes, value) ?? null;

const asRecord = (value: unknown) => (isRecord(value) ? value : null);

const fitsQrCode = (url: unknown): url is string =>
  typeof url === 'string' && new TextEncoder().encode(url).length <= qrCodeCapacity;

const draftFields = { xtream: ['name', 'username', 'password', 'xtreamUrl'], url: ['name', 'url'] } as const;

/** Returns the fields that the phone sent, or null when one of the form's fields is missing or empty. */
export function resolveProviderQrPayload(
  formType: ProviderQrFormType,
  fields: unknown,
): Partial<ProviderDraft> | null {
  const sent = asRecord(fields);
  const payload: Record<string, string> = {};
  for (const name of draftFields[formType]) {
    const value = sent?.[name];
    if (typeof value !== 'string' || !value.trim()) return null;
    payload[name] = value.trim();
  }
  return payload;
}

export type TypedInputService = ReturnType<typeof createTypedInputService>;

/**
 * Calls Qelvo's web service, through which a phone can fill in a form. Anyone who knows `pairUrl` can send
 * the form.
 */
export const createTypedInputService = (baseUrl: string) => {
  const post = (path: string, body: object, signal: AbortSignal) =>
    fetch(`${baseUrl}/api/typed-input/${path}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify(body),
      signal,
    });

  /** When the service no longer knows a session (404), the session counts as ended. */
  const readAnswer = async (response: Response, failure: string): Promise<ProviderQrAnswer> => {
    if (response.status !== 404 && !response.ok) throw new Error(failure);
    const answer = response.ok ? asRecord(await response.json()) : null;
    return {
      status: normalizeProviderQrStatus(answer?.status),
      formType: normalizeProviderQrFormType(answer?.formType),
      fields: answer?.fields,
    };
  };

  return {
    async createProviderQrSession(
      formType: ProviderQrFormType,
      signal: AbortSignal,
    ): Promise<ProviderQrSession> {
      const response = await post('create', { formType }, signal);
      const session = response.ok ? asRecord(await response.json()) : null;
      if (typeof session?.sessionId !== 'string' || !fitsQrCode(session.pairUrl)) {
        throw new Error('Failed to create provider QR typing session.');
      }
      return { sessionId: session.sessionId, pairUrl: session.pairUrl };
    },

    async getProviderQrStatus(sessionId: string, signal: AbortSignal) {
      const query = `sessionId=${encodeURIComponent(sessionId)}`;
      const response = await fetch(`${baseUrl}/api/typed-input/status?${query}`, { signal });
      return readAnswer(response, 'Failed to read provider QR typing status.');
    },

    async consumeProviderQrSession(sessionId: string, signal: AbortSignal) {
      const response = await post('consume', { sessionId }, signal);
      return readAnswer(response, 'Failed to consume provider QR typing session.');
    },
  };
};
