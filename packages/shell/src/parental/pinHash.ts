export const pinLength = 4;
const pinPattern = new RegExp(`^[0-9]{${pinLength}}$`);

/** New hashes are "sha256", or "fnv1a" where the platform has no `crypto.subtle`. */
export type PinHashScheme = 'sha256' | 'fnv1a';

export function normalizePin(value: unknown): string | null {
  const text = String(value ?? '').trim();
  return pinPattern.test(text) ? text : null;
}

export function resolvePinHashScheme(hash: string | null): PinHashScheme | null {
  if (hash?.startsWith('sha256:')) return 'sha256';
  return hash?.startsWith('fnv1a:') ? 'fnv1a' : null;
}

async function sha256Hash(text: string): Promise<string | null> {
  if (!globalThis.crypto?.subtle) return null;
  const digest = await crypto.subtle.digest('SHA-256', new TextEncoder().encode(text));
  const digits = Array.from(new Uint8Array(digest), (byte) => byte.toString(16).padStart(2, '0'));
  return `sha256:${digits.join('')}`;
}

/**
 * Here, `*` loses the lowest bits of the product. `Math.imul` would keep them, but then the hashes would
 * differ from those already stored.
 */
export function fnv1aHash(text: string): string {
  let hash = 2166136261;
  for (let index = 0; index < text.length; index++) {
    hash = ((hash ^ text.charCodeAt(index)) >>> 0) * 16777619;
  }
  return `fnv1a:${(hash >>> 0).toString(16).padStart(8, '0')}`;
}

/** Returns null if `value` isn't a valid PIN. */
export async function hashPin(value: unknown, scheme: PinHashScheme = 'sha256'): Promise<string | null> {
  const pin = normalizePin(value);
  if (!pin) return null;
  return (scheme === 'sha256' && (await sha256Hash(pin))) || fnv1aHash(pin);
}
