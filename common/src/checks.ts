export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** Rounds a positive, finite number down. Returns null for every other value. */
export const floorPositive = (value: unknown): number | null =>
  typeof value === 'number' && Number.isFinite(value) && value > 0 ? Math.floor(value) : null;

/** Parses an http or https URL. Returns null for every other value, and for a relative URL without `base`. */
export function parseHttpUrl(value: unknown, base?: string): URL | null {
  if (typeof value !== 'string') return null;
  const url = URL.parse(value.trim(), base);
  return url?.protocol === 'http:' || url?.protocol === 'https:' ? url : null;
}

export const isHttpUrl = (value: unknown): boolean => parseHttpUrl(value) !== null;
