import type { GuideEntry } from '@qelvo/library';
import { asList, asRecord, type JsonRecord, parseDateText } from '../foundations/values';
import { sortGuideEntries } from './selection';

/** The programmes of a guide answer, in order; rows without a usable time are left out. */
export const parseGuideEntries = (answer: unknown, channelId: string, url: string): GuideEntry[] => {
  const entries = new Map<string, GuideEntry>();
  for (const row of collectGuideRows(answer)) {
    const start = resolveTimestamp(row.start_timestamp || row.start);
    const stop = resolveTimestamp(row.stop_timestamp || row.end || row.stop);
    const startAt = new Date(start * 1000);
    const stopAt = new Date(stop * 1000);
    if (!(stopAt > startAt)) continue;

    const title = decodeGuideText(firstText(row.title, row.name));
    const id = firstText(row.id) || `${channelId}::${start}::${stop}::${title || 'untitled'}`;
    entries.set(id, {
      id,
      url,
      channelId,
      title,
      description: decodeGuideText(firstText(row.description, row.desc, row.plot)),
      iconUrl: firstText(row.icon, row.icon_url, row.cover, row.poster),
      startAt: startAt.toISOString(),
      stopAt: stopAt.toISOString(),
    });
  }
  return sortGuideEntries([...entries.values()]);
};

/** Panels don't agree on the name of the list, nor on whether there is anything around it. */
const collectGuideRows = (answer: unknown): JsonRecord[] => {
  const lists = Array.isArray(answer) ? [answer] : Object.values(asRecord(answer)).map(asList);
  return lists.flat().map(asRecord);
};

const firstText = (...values: readonly unknown[]): string => {
  const value = values.find((value) => (typeof value === 'string' && value) || typeof value === 'number');
  return value === undefined ? '' : String(value);
};

/** Seconds since the epoch, or NaN. */
const resolveTimestamp = (value: unknown): number => {
  if (typeof value === 'number') return value;
  if (typeof value !== 'string' || value.trim() === '') return Number.NaN;
  const seconds = Number(value);
  return Number.isNaN(seconds) ? Math.floor(parseDateText(value.trim()) / 1000) : seconds;
};

/** Most panels send their texts in base64, some don't: only what decodes to readable text was encoded. */
export const decodeGuideText = (text: string): string => {
  if (text.length < 8 || text.length % 4 !== 0 || !/^[a-z\d+/=]*$/i.test(text)) return text;
  try {
    const bytes = Uint8Array.from(atob(text), (character) => character.charCodeAt(0));
    const decoded = new TextDecoder().decode(bytes);
    // A long text may have been cut inside its last character.
    const isUnreadable = /\uFFFD.|[^\P{Cc}\s]/su.test(decoded);
    return isUnreadable ? text : decoded || text;
  } catch {
    return text;
  }
};
