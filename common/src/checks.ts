/** Whether the value is what JSON calls an object: neither null nor a list. */
export const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

/** The parsed address when the text is an http or https address, else null. Without a base it must be absolute. */
export function parseHttpUrl(value: unknown, base?: string): URL | null {
  if (typeof value !== 'string') return null;
  const url = URL.parse(value.trim(), base);
  return url?.protocol === 'http:' || url?.protocol === 'https:' ? url : null;
}

export const isHttpUrl = (value: unknown): boolean => parseHttpUrl(value) !== null;
