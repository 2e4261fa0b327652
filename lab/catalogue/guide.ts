/*
 * Makes up a channel's programme guide for a span of time. `listAirings` goes through the days
 * that touch the span and asks `planDay` for each of them, which sets the handwritten evening, the
 * same on each date, between invented programmes. Days are counted on a clock that depends on
 * `startedAt`, so the guide stays the same only while callers pass the same value.
 */
import type { Channel } from './catalogue.ts';
import { mix } from './pick.ts';
import { showcaseChannels } from './showcase.ts';
import { makeTitle } from './words.ts';

export interface Airing {
  readonly id: number;
  /** Seconds since the epoch. */
  readonly start: number;
  readonly stop: number;
  readonly title: string;
  readonly text: string;
}

const day = 86_400;
const slot = 900;
/**
 * The times in `showcase.ts` are moved, so that its programmes of 20:45 are on air when the server starts.
 */
const showcaseNow = minutesOf('20:45') * 60;

/** Returns the channel's programmes between `from` and `to`, without gaps. */
export function listAirings(channel: Channel, from: number, to: number, startedAt: number): Airing[] {
  if (!channel.hasGuide) return [];
  // With `startedAt` 1,000,000 the shift is 925,200, so the shifted clock shows 74,800 seconds:
  // 20:46:40 on day 0. Steps of 300 keep the programmes on five-minute marks.
  const shift = Math.floor((startedAt - showcaseNow) / 300) * 300;
  const airings: Airing[] = [];
  for (let date = Math.floor((from - shift) / day); date * day + shift < to; date++) {
    const begin = date * day + shift;
    for (const { start, stop, title, text } of planDay(channel, date)) {
      // A programme that overlaps the span only partly is kept whole; one that stops exactly at
      // `from` is left out.
      if (begin + stop <= from || begin + start >= to) continue;
      airings.push({ id: begin + start, start: begin + start, stop: begin + stop, title, text });
    }
  }
  return airings;
}

function planDay(channel: Channel, date: number): Omit<Airing, 'id'>[] {
  const evening = showcaseChannels[channel.index]?.evening ?? [];
  const fixed = evening.map((entry) => ({ ...entry, at: minutesOf(entry.start) * 60 }));
  const firstFixed = fixed[0]?.at ?? day;
  const plan: Omit<Airing, 'id'>[] = [];
  const fill = (from: number, to: number) => {
    for (let start = from; start < to; ) {
      const seed = mix(61, channel.index, date, start);
      // Lasts 30 to 90 minutes, but is cut short by the next handwritten programme or by midnight.
      const stop = Math.min(to, start + slot * (2 + (seed % 5)));
      const title = makeTitle(channel.category.language, seed);
      plan.push({ start, stop, title, text: seed % 4 ? `${title}. ${1 + (seed % 9)}/9` : '' });
      start = stop;
    }
  };

  fill(0, firstFixed);
  fixed.forEach(({ at, title, text = '' }, index) => {
    const next = fixed[index + 1];
    if (next) plan.push({ start: at, stop: next.at, title, text });
    else fill(at, day);
  });
  return plan;
}

function minutesOf(time: string): number {
  const [hours = 0, minutes = 0] = time.split(':').map(Number);
  return hours * 60 + minutes;
}
