/*
 * Invents a provider's channels, films, series and episodes from nothing but a number of items.
 * `createCatalogue` splits that number over the three types and lays out the categories once.
 * Everything else is worked out on request from an item's index, with `mix` as the source of
 * variety, so the same index gives the same item each time and no item has to be stored. The first
 * indexes of each type belong to the handwritten entries of `showcase.ts`. An id is the index plus
 * a fixed offset, which `indexOfId` takes off again.
 */
import { mix, pick } from './pick.ts';
import {
  lamplightersEpisodes,
  type ShowcaseTitle,
  showcaseCategories,
  showcaseChannels,
  showcaseFilms,
  showcaseSeries,
} from './showcase.ts';
import { type Language, languageCodes, makeChannelName, makeTitle } from './words.ts';

export type ContentType = 'live' | 'movie' | 'serie';

export interface Category {
  readonly id: number;
  readonly name: string;
  readonly language: Language;
  /** What the provider writes before the title of each film or series in this category, such as "EN - ". */
  readonly prefix: string;
  /** Index of the first item; the items of a category follow one another. */
  readonly start: number;
  /**
   * Can be 0 for an invented category whose share rounds down to nothing; `categoryAt` passes over
   * it.
   */
  readonly size: number;
}

export interface Channel {
  readonly index: number;
  readonly id: number;
  readonly name: string;
  readonly art: string;
  readonly catchup: boolean;
  readonly hasGuide: boolean;
  readonly category: Category;
}

export interface Title {
  readonly index: number;
  readonly id: number;
  readonly type: 'movie' | 'serie';
  /** The title without the text that the provider puts before it, such as "EN - ". */
  readonly title: string;
  readonly art: string;
  readonly year: number;
  readonly rating: number;
  readonly extension: 'mp4' | 'mkv';
  readonly category: Category;
}

export interface Episode {
  readonly id: number;
  readonly season: number;
  readonly number: number;
  readonly title: string;
  readonly plot: string;
  readonly art: string;
  readonly extension: 'mp4' | 'mkv';
}

export interface Counts {
  readonly live: number;
  readonly movie: number;
  readonly serie: number;
}

/** Items are invented when they are asked for, so that 200,000 of them cost nothing at the start. */
export interface Catalogue {
  readonly counts: Counts;
  readonly categories: Readonly<Record<ContentType, readonly Category[]>>;
  channel(index: number): Channel;
  title(type: 'movie' | 'serie', index: number): Title;
  episodes(series: Title): readonly Episode[];
}

/**
 * The offsets keep the ids of the types apart: 999,000 channels and 4,000,000 films fit before the
 * next range begins.
 */
const firstIds = { live: 1001, movie: 1_000_001, serie: 5_000_001, episode: 10_000_000 } as const;
/**
 * Leaves room for `season * 100 + number`, which is at most 411 (season 4, episode 11). Season 2,
 * episode 5 of the series with index 3 gets the id 10_003_205.
 */
const episodesPerSeries = 1000;
const categoryCounts = { live: 46, movie: 118, serie: 64 } as const;
const themes = {
  live: ['News', 'Sport', 'Kids', 'Music', 'Nature', 'Regional', 'Radio with pictures'],
  movie: [
    'Drama',
    'Comedy',
    'Thriller',
    'Family',
    'Documentary',
    'Adventure',
    'Classics',
    'Mystery',
    'Space',
    'Crime',
    'Short stories',
  ],
  serie: ['Drama', 'Comedy', 'Crime', 'Kids', 'Documentary', 'Space'],
} as const;
const prefixForms = ['', '', ' - ', ' | ', ': '];

export function createCatalogue(items: number): Catalogue {
  // 200,000 items give 60,000 channels, 20,000 series and 120,000 films. Films take what is left,
  // so that rounding can't change the sum.
  const live = Math.round(items * 0.3);
  const serie = Math.round(items * 0.1);
  const counts: Counts = { live, serie, movie: items - live - serie };
  const categories = {
    live: layOutCategories('live', counts.live),
    movie: layOutCategories('movie', counts.movie),
    serie: layOutCategories('serie', counts.serie),
  };

  return {
    counts,
    categories,
    channel(index) {
      const category = categoryAt(categories.live, index);
      // Undefined from index 22 on, where the invented channels begin. A handwritten channel
      // without an evening has no guide at all.
      const known = showcaseChannels[index];
      const seed = mix(11, index);
      return {
        index,
        id: firstIds.live + index,
        category,
        name: known?.name ?? makeChannelName(category.language, seed),
        art: known?.art ?? `channel-${index}`,
        catchup: known ? known.catchup === true : seed % 3 === 0,
        hasGuide: known ? known.evening !== undefined : seed % 12 !== 0,
      };
    },
    title(type, index) {
      const category = categoryAt(categories[type], index);
      const known = (type === 'movie' ? showcaseFilms : showcaseSeries)[index];
      return {
        index,
        id: firstIds[type] + index,
        type,
        category,
        extension: index % 3 === 1 ? 'mkv' : 'mp4',
        ...(known ?? inventTitle(type, index, category.language)),
      };
    },
    episodes: listEpisodes,
  };
}

/**
 * The range is not checked. An id of another type gives a negative or too large index, so the
 * result has to be compared with `counts`.
 */
export function indexOfId(type: ContentType, id: number): number {
  return id - firstIds[type];
}

export function itemsOf(category: Category): number[] {
  return Array.from({ length: category.size }, (_, offset) => category.start + offset);
}

/**
 * Returns the name to draw on the picture `art`. It is empty for pictures of film scenes, which show no name.
 */
export function nameOfArt(catalogue: Catalogue, art: string): string {
  // Without a match `index` becomes NaN and both tests below fail, so the search goes on among the
  // handwritten names.
  const [, kind, number] = /^(channel|movie|serie)-(\d+)$/.exec(art) ?? [];
  const index = Number(number);
  if (kind === 'channel' && index < catalogue.counts.live) return catalogue.channel(index).name;
  if ((kind === 'movie' || kind === 'serie') && index < catalogue.counts[kind])
    return catalogue.title(kind, index).title;
  const title = [...showcaseFilms, ...showcaseSeries].find((entry) => entry.art === art)?.title;
  return title ?? showcaseChannels.find((channel) => channel.art === art)?.name ?? '';
}

function inventTitle(type: 'movie' | 'serie', index: number, language: Language): ShowcaseTitle {
  // Every 50th title repeats the title before it, because real providers list some films twice.
  const seed = mix(type === 'movie' ? 21 : 31, index % 50 === 49 ? index - 1 : index);
  // Years run from 1962 to 2025 and ratings from 4.0 to 8.9. Title 49 has the seed of title 48,
  // but keeps its own `art`.
  return {
    art: `${type}-${index}`,
    title: makeTitle(language, seed),
    year: 1962 + (mix(seed, 4) % 64),
    rating: 4 + (mix(seed, 5) % 50) / 10,
  };
}

function listEpisodes(series: Title): readonly Episode[] {
  const episodes: Episode[] = [];
  // The first series has one season of eight handwritten episodes and one invented season. The
  // others get one to four seasons of 4 to 11 episodes.
  const seasons = series.index === 0 ? 2 : 1 + (mix(41, series.index) % 4);
  for (let season = 1; season <= seasons; season++) {
    const known = series.index === 0 && season === 1 ? lamplightersEpisodes : [];
    const count = known.length || 4 + (mix(42, series.index, season) % 8);
    for (let number = 1; number <= count; number++) {
      const seed = mix(43, series.index, season, number);
      const [title, plot] = known[number - 1] ?? [makeTitle(series.category.language, seed), ''];
      episodes.push({
        id: firstIds.episode + series.index * episodesPerSeries + season * 100 + number,
        season,
        number,
        title,
        plot,
        art: known.length ? `still-${number}` : `episode-${seed}`,
        extension: number % 2 ? 'mkv' : 'mp4',
      });
    }
  }
  return episodes;
}

/**
 * The categories of `showcase.ts` have fixed sizes. The other categories are invented and share the remaining
 * items, in very different sizes.
 */
function layOutCategories(type: ContentType, total: number): readonly Category[] {
  const known = showcaseCategories[type];
  const others = categoryCounts[type] - known.length;
  // Squaring stretches the differences: a remainder of 100 gives a weight of 3.5, and one of 999
  // gives about 250.5.
  const weights = Array.from({ length: others }, (_, index) => 1 + (mix(51, index) % 1000) ** 2 / 4000);
  const weightSum = weights.reduce((sum, weight) => sum + weight, 0);
  const rest = Math.max(0, total - known.reduce((sum, category) => sum + category.size, 0));
  const categories: Category[] = [];
  let start = 0;
  const add = (name: string, language: Language, prefix: string, wanted: number) => {
    // Cuts a category to what is left, so that together they cover 0 to `total - 1` without a gap
    // or an overlap.
    const size = Math.min(wanted, total - start);
    categories.push({ id: categories.length + 1 + idOffsets[type], name, language, prefix, start, size });
    start += size;
  };

  for (const { name, language, size } of known) {
    if (start < total) add(name, language, type === 'live' ? '' : `${language.toUpperCase()} - `, size);
  }
  for (let index = 0; index < others && start < total; index++) {
    const language = pick(languageCodes, index);
    const code = language.toUpperCase();
    const form = pick(prefixForms, mix(52, index));
    const isLast = index === others - 1;
    const share = Math.floor((rest * (weights[index] ?? 0)) / weightSum);
    const theme = pick(themes[type], Math.floor(index / languageCodes.length));
    // The shares are rounded down, so the last category asks for everything and `add` cuts that to
    // the remainder.
    add(`${code} | ${theme}`, language, type === 'live' || !form ? '' : code + form, isLast ? total : share);
  }
  return categories;
}

/**
 * Keeps the category ids of the types apart. With at most 46, 118 and 64 categories they are 1 to
 * 46, 201 to 318 and 401 to 464.
 */
const idOffsets = { live: 0, movie: 200, serie: 400 } as const;

/**
 * Finds the last category that starts at or before `index`, by halving the range. Where several
 * have the same start, the empty ones come first, so the last is the one that holds the item.
 * `index` must be below the number of items.
 */
function categoryAt(categories: readonly Category[], index: number): Category {
  let low = 0;
  let high = categories.length - 1;
  while (low < high) {
    // Rounds up. With `low` 0 and `high` 1, rounding down would give 0 again and the loop might
    // never end.
    const middle = (low + high + 1) >> 1;
    if ((categories[middle]?.start ?? 0) <= index) low = middle;
    else high = middle - 1;
  }
  const category = categories[low];
  if (!category) throw new Error(`The catalogue has no item ${index}.`);
  return category;
}
