import { appendFileSync, mkdirSync } from 'node:fs';
import { join } from 'node:path';
import { replaceAddresses, warn } from '@qelvo/common';
import { app } from 'electron';

const maximumTextLength = 2000;

const cleanLogText = (text: string) =>
  replaceAddresses(text, () => '<redacted-url>')
    .replace(/[\r\n]+/g, ' ')
    .slice(0, maximumTextLength);

let playerLogPath: string | null = null;

function openPlayerLog() {
  const folder = app.getPath('logs');
  mkdirSync(folder, { recursive: true });
  return join(folder, 'desktop-player.log');
}

export function writePlayerLog(event: string, details: Readonly<Record<string, unknown>> = {}) {
  const cleaned = Object.entries(details).map(([name, value]) => [
    name,
    typeof value === 'string' ? cleanLogText(value) : value,
  ]);
  const line = { timestamp: new Date().toISOString(), event, ...Object.fromEntries(cleaned) };
  try {
    playerLogPath ??= openPlayerLog();
    appendFileSync(playerLogPath, `${JSON.stringify(line)}\n`);
  } catch (error) {
    warn('[desktop-mpv] could not write player log', error);
  }
}

/**
 * Returns a function that writes libmpv's messages about one playback. A damaged channel causes hundreds of
 * thousands an hour, which differ only in their numbers. So a message is written when it first comes, and then
 * each time its count has doubled.
 */
export function createMessageLog() {
  const counts = new Map<string, number>();
  return ({ level, prefix, message }: Readonly<Record<string, unknown>>) => {
    const kind = cleanLogText(`${prefix} ${message}`).replace(/\d+/g, '#');
    const count = (counts.get(kind) ?? 0) + 1;
    counts.set(kind, count);
    if (Number.isInteger(Math.log2(count))) writePlayerLog('libmpv-log', { level, prefix, message, count });
  };
}
