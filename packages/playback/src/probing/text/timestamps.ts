const unitMs: Readonly<Record<string, number>> = { ms: 1, s: 1000, m: 60_000, h: 3_600_000 };

/**
 * Reads a time such as "1:02:03.5", "02:03" or "00:00:01,500". Returns whole milliseconds, or null for any
 * other text.
 */
export function parseClockTimestamp(value: string) {
  const parts = value.trim().replace(',', '.').split(':');
  if (parts.length < 2 || parts.length > 3) return null;
  const milliseconds = parts.reduce((sum, part) => sum * 60 + Number(part), 0) * 1000;
  return Number.isFinite(milliseconds) ? Math.max(0, Math.round(milliseconds)) : null;
}

/** Returns the milliseconds for a time such as "1:02:03.5" or "1.5s", and null for any other text. */
export function parseTtmlTimestamp(value: string) {
  const [, amount, unit = ''] = /^(-?\d+(?:\.\d+)?)(ms|s|m|h)$/.exec(value.trim().toLowerCase()) ?? [];
  const factor = unitMs[unit];
  return factor ? Number(amount) * factor : parseClockTimestamp(value);
}

const padNumber = (value: number, digits: number) => String(Math.floor(value)).padStart(digits, '0');

export function formatWebVttTimestamp(milliseconds: number) {
  const time = Math.max(0, milliseconds);
  const clock = [time / 3_600_000, (time / 60_000) % 60, (time / 1000) % 60];
  return `${clock.map((part) => padNumber(part, 2)).join(':')}.${padNumber(time % 1000, 3)}`;
}
