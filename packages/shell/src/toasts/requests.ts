import { isRecord } from '@qelvo/common';
import type { AppEventDetails, AppToastRequest, ToastTone } from '../contracts';
import { sendAppEvent } from '../events';

export const defaultToastDurationMs = 1800;
export const minToastDurationMs = 600;
export const maxToastDurationMs = 10_000;
export const defaultSpinnerMessage = 'Loading...';

/** A toast whose fields have been checked. Those that were missing or invalid have default values. */
export interface AppToast extends AppToastRequest {
  readonly tone: ToastTone;
  readonly durationMs: number;
  readonly persistent: boolean;
}
export type AppSpinnerRequest = AppEventDetails['qelvo:spinner'];

const clamp = (value: number, lowest: number, highest: number) => Math.min(Math.max(value, lowest), highest);
const trimText = (value: unknown) => (typeof value === 'string' ? value.trim() : '');

export const normalizeToastDurationMs = (value: unknown) =>
  Number.isFinite(value)
    ? clamp(Math.floor(value as number), minToastDurationMs, maxToastDurationMs)
    : defaultToastDurationMs;

export const normalizeToastProgress = (value: unknown) =>
  Number.isFinite(value) ? clamp(value as number, 0, 1) : undefined;

export const formatAppToastProgress = (progress?: number) =>
  `${Math.round((normalizeToastProgress(progress) ?? 0) * 100)}%`;

/** Returns null when there is no message to show. */
export function normalizeToastInput(value: unknown): AppToast | null {
  if (!isRecord(value)) return null;
  const input = value as { readonly [Field in keyof AppToastRequest]?: unknown };
  const message = String(input.message ?? '').trim();
  if (message === '') return null;
  return {
    message,
    tone: input.tone === 'success' || input.tone === 'error' ? input.tone : 'info',
    durationMs: normalizeToastDurationMs(input.durationMs),
    key: trimText(input.key) || undefined,
    persistent: input.persistent === true,
    progress: normalizeToastProgress(input.progress),
  };
}

/** Returns null for a request without an id, because nobody could hide its spinner. */
export function normalizeSpinnerInput(value: unknown): AppSpinnerRequest | null {
  if (!isRecord(value)) return null;
  const input = value as { readonly [Field in keyof AppSpinnerRequest]?: unknown };
  const id = trimText(input.id);
  if (id === '') return null;
  return {
    id,
    active: input.active === true,
    message: typeof input.message === 'string' ? input.message : undefined,
  };
}

export const normalizeSpinnerMessage = (value: unknown) => trimText(value) || defaultSpinnerMessage;

const createIdSource = (prefix: string) => {
  let count = 0;
  return () => {
    count += 1;
    return `${prefix}-${Date.now()}-${count}`;
  };
};
export const nextToastId = createIdSource('toast');
export const nextSpinnerId = createIdSource('spinner');

/** Shows a short notice. Any code can call this, not only components. */
export function pushAppToast(input: AppToastRequest) {
  const toast = normalizeToastInput(input);
  if (toast) sendAppEvent('qelvo:toast', toast);
}

export function setAppSpinner(input: AppSpinnerRequest) {
  const request = normalizeSpinnerInput(input);
  if (request) sendAppEvent('qelvo:spinner', request);
}

/** Shows the spinner until `hideAppSpinner` is called with the returned id. */
export function showAppSpinner(message?: string, id?: string) {
  const spinnerId = trimText(id) || nextSpinnerId();
  setAppSpinner({ id: spinnerId, active: true, message });
  return spinnerId;
}

export const hideAppSpinner = (id: string) => setAppSpinner({ id, active: false });
