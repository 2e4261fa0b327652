import type { GuideEntry } from '@qelvo/library';
import { asList, asRecord, type JsonRecord, parseDateText } from '../foundations/values';
import { sortGuideEntries } from './selection';
import { createGuideTextReader } from './texts';

/**
 * Reads the programmes from a server's answer and sorts them by start. Leaves out those without a valid start
 * and end.
 */
export const parseGuideEntries = (answer: unknown, channelId: string, url: string): GuideEntry[] => {
  const entries = new Map<string, GuideEntry>();
  const rows = collectGuideRows(answer);
  const readText = createGuideTextReader(rows.flatMap((row) => [titleOf(row), descriptionOf(row)]));
  for (const row of rows) {
    const start = resolveTimestamp(row.start_timestamp || row.start);
    const stop = resolveTimestamp(row.stop_timestamp || row.end || row.stop);
    const startAt = new Date(start * 1000);
    const stopAt = new Date(stop * 1000);
    if (!(stopAt > startAt)) continue;

    const title = readText(titleOf(row));
    const id = firstText(row.id) || `${channelId}::${start}::${stop}::${title || 'untitled'}`;
    entries.set(id, {
      id,
      url,
      channelId,
      title,
      description: readText(descriptionOf(row)),
      iconUrl: firstText(row.icon, row.icon_url, row.cover, row.poster),
      startAt: startAt.toISOString(),
      stopAt: stopAt.toISOString(),
    });
  }
  return sortGuideEntries([...entries.values()]);
};

/** Some servers answer with a plain list, others with an object that holds the list under some name. */
const collectGuideRows = (answer: unknown): JsonRecord[] => {
  const lists = Array.isArray(answer) ? [answer] : Object.values(asRecord(answer)).map(asList);
  return lists.flat().map(asRecord);
};

const firstText = (...values: readonly unknown[]): string => {
  const value = values.find((value) => (typeof value === 'string' && value) || typeof value === 'number');
  return value === undefined ? '' : String(value);
};

const titleOf = (row: JsonRecord) => firstText(row.title, row.name);
const descriptionOf = (row: JsonRecord) => firstText(row.description, row.desc, row.plot);

/** Returns seconds since the epoch, or NaN when the value holds no time. */
const resolveTimestamp = (value: unknown): number => {
  if (typeof value === 'number') return value;
  if (typeof value !== 'string' || value.trim() === '') return Number.NaN;
  const seconds = Number(value);
  return Number.isNaN(seconds) ? Math.floor(parseDateText(value.trim()) / 1000) : seconds;
};
