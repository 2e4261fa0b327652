/** Whether the value is what JSON calls an object: neither null nor a list. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Parses an http or https URL; null for every other value. Without `base`, the URL must be absolute. */
export function parseHttpUrl(value: unknown, base?: string): URL | null {
  if (typeof value !== 'string') return null;
  const url = URL.parse(value.trim(), base);
  return url?.protocol === 'http:' || url?.protocol === 'https:' ? url : null;
}

export const isHttpUrl = (value: unknown): boolean => parseHttpUrl(value) !== null;
