import { isRecord } from '@qelvo/common';
import { appLibraryWrites, appStorageAdapter } from '@qelvo/library';
import type { ParentalControlState } from '../contracts';
import { onAppEvent, sendAppEvent } from '../events';
import { hashPin, resolvePinHashScheme } from './pinHash';

const storageKey = 'qelvo:parental-control:v1';

export const getDefaultParentalControlState = (): ParentalControlState => ({
  enabled: false,
  pinHash: null,
  updatedAt: 0,
});

export function normalizeParentalControlState(value: unknown): ParentalControlState {
  if (!isRecord(value)) return getDefaultParentalControlState();
  const { enabled, pinHash, updatedAt } = value as {
    readonly [Field in keyof ParentalControlState]?: unknown;
  };
  return {
    enabled: Boolean(enabled && pinHash && typeof pinHash === 'string'),
    pinHash: typeof pinHash === 'string' ? pinHash : null,
    updatedAt: typeof updatedAt === 'number' && Number.isFinite(updatedAt) ? updatedAt : 0,
  };
}

export async function readParentalControlState(): Promise<ParentalControlState> {
  const text = await appStorageAdapter.getItem(storageKey);
  try {
    return normalizeParentalControlState(text && JSON.parse(text));
  } catch {
    return getDefaultParentalControlState();
  }
}

async function writeParentalControlState(state: ParentalControlState) {
  await appStorageAdapter.setItem(storageKey, JSON.stringify(state));
  sendAppEvent('qelvo:parental-control-state-changed', state);
}

export const isParentalControlEnabled = async () => (await readParentalControlState()).enabled;

/** Turns the parental lock on or changes its PIN. Returns false and writes nothing for an invalid PIN. */
export async function setParentalControlPin(pin: string): Promise<boolean> {
  const pinHash = await hashPin(pin);
  if (!pinHash) return false;
  await writeParentalControlState({ enabled: true, pinHash, updatedAt: Date.now() });
  return true;
}

export async function disableParentalControl(options: { readonly clearProtectionFlags: boolean }) {
  if (options.clearProtectionFlags) await appLibraryWrites.clearAllProtectionFlags();
  await writeParentalControlState({ enabled: false, pinHash: null, updatedAt: Date.now() });
}

export async function verifyParentalControlPin(pin: string): Promise<boolean> {
  const { enabled, pinHash } = await readParentalControlState();
  const scheme = resolvePinHashScheme(pinHash);
  return enabled && scheme !== null && (await hashPin(pin, scheme)) === pinHash;
}

/** Calls `listener` after every change, until the returned function is called. */
export const watchParentalControlState = (listener: (state: ParentalControlState) => void) =>
  onAppEvent('qelvo:parental-control-state-changed', (detail) =>
    listener(normalizeParentalControlState(detail)),
  );
