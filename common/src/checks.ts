export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Parses an http or https URL. Returns null for every other value, and for a relative URL without `base`. */
export function parseHttpUrl(value: unknown, base?: string): URL | null {
  if (typeof value !== 'string') return null;
  const url = URL.parse(value.trim(), base);
  return url?.protocol === 'http:' || url?.protocol === 'https:' ? url : null;
}

export const isHttpUrl = (value: unknown): boolean => parseHttpUrl(value) !== null;
