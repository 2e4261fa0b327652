/*
 * Plays the part of an online film database, with answers made from the lab's catalogue. A request
 * needs a credential first; then it is either a search by title or an ID that is turned into a
 * catalogue index, and the title found is described as a result, full details, cast or videos. A
 * title's ID is its index plus one, so an ID from a search leads back to the same title. Showcase
 * titles bring their own details, while the others have theirs computed from the index at each
 * call.
 */
import { type Answer, json, type LabRequest, notFound } from './answer.ts';
import type { Catalogue, Title } from './catalogue/catalogue.ts';
import { mix, pick } from './catalogue/pick.ts';
import { showcaseDetails, type TitleDetails } from './catalogue/showcase.ts';
import { makePerson } from './catalogue/words.ts';

const genres = [
  'Drama',
  'Mystery',
  'Comedy',
  'Adventure',
  'Thriller',
  'Family',
  'Science Fiction',
  'Documentary',
];
const resultsPerSearch = 20;

export interface FilmDatabase {
  /**
   * Answers "/3/search/movie", "/3/movie/ID", "/3/movie/ID/credits" and "/3/movie/ID/videos", and the same
   * paths with "tv".
   */
  answer(request: LabRequest): Answer;
}

export function createFilmDatabase(catalogue: Catalogue): FilmDatabase {
  // A title's position in its list equals its catalogue index, which is how `search` gets from a
  // match back to the whole entry.
  const searchable = new Map<Title['type'], string[]>();

  /** The titles are collected at the first search, because most sessions never search. */
  function search(type: Title['type'], query: string): Title[] {
    let titles = searchable.get(type);
    if (!titles) {
      titles = Array.from({ length: catalogue.counts[type] }, (_, index) =>
        plain(catalogue.title(type, index).title),
      );
      searchable.set(type, titles);
    }
    const words = plain(query).split(' ').filter(Boolean);
    const found: Title[] = [];
    for (const [index, title] of titles.entries()) {
      // `every` is true for an empty list, so without the first check a blank query would match
      // all titles. Parts of words match too: "har" finds "harbour".
      if (!words.length || !words.every((word) => title.includes(word))) continue;
      // `push` returns the new length, so the search stops at the twentieth match, and
      // `total_results` can't exceed 20 either.
      if (found.push(catalogue.title(type, index)) === resultsPerSearch) break;
    }
    return found;
  }

  return {
    answer({ url, parts, headers }) {
      if (!headers.authorization && !url.searchParams.get('api_key')) return json({ status_code: 7 }, 401);
      // The skipped first part is "3", so "/3/movie/12/credits" gives "movie", "12" and "credits".
      const [, first = '', second = '', detail] = parts;
      if (first === 'search') {
        const found = search(typeOf(second), url.searchParams.get('query') ?? '');
        return json({ page: 1, results: found.map(describeResult), total_results: found.length });
      }
      const type = typeOf(first);
      const index = Number(second) - 1;
      // The negated form also catches NaN, which an ID that isn't a number becomes. A missing ID
      // gives 0 - 1 = -1 and ends here too.
      if (!(index >= 0 && index < catalogue.counts[type])) return notFound();
      const title = catalogue.title(type, index);
      if (detail === 'credits')
        return json({ id: index + 1, cast: detailsOf(title).cast.map(describeActor) });
      if (detail === 'videos')
        return json({ id: index + 1, results: listVideos(title, url.searchParams.get('language')) });
      return json(describeTitle(title));
    },
  };
}

const typeOf = (part: string): Title['type'] => (part === 'tv' ? 'serie' : 'movie');
/**
 * Titles and queries both pass through here, so case and punctuation don't matter: "Rain & Sea:
 * Part 2!" becomes "rain sea part 2".
 */
const plain = (text: string) =>
  text
    .toLowerCase()
    .replace(/[^\p{L}\p{M}\p{N}]+/gu, ' ')
    .trim();

/**
 * Some entries lack pictures: there is no poster at index 18, 37 and so on, and no backdrop at
 * index 22, 45 and so on.
 */
function describeResult(entry: Title) {
  const { type, index, title, year, rating, art } = entry;
  const date = `${year}-03-14`;
  return {
    id: index + 1,
    ...(type === 'movie'
      ? { title, original_title: title, release_date: date }
      : { name: title, original_name: title, first_air_date: date }),
    overview: detailsOf(entry).overview,
    vote_average: rating,
    vote_count: 20 + (mix(81, index) % 4000),
    popularity: (mix(82, index) % 900) / 10,
    poster_path: index % 19 === 18 ? null : `/posters-${art}.svg`,
    backdrop_path: index % 23 === 22 ? null : `/scenes-${detailsOf(entry).scene}.svg`,
  };
}

/**
 * A genre's `id` is only its position in this title's own list, so the same number means different
 * genres in different titles.
 */
function describeTitle(entry: Title) {
  const { genres, minutes } = detailsOf(entry);
  return {
    ...describeResult(entry),
    genres: genres.map((name, id) => ({ id, name })),
    ...(entry.type === 'movie' ? { runtime: minutes } : { episode_run_time: [minutes] }),
  };
}

function describeActor({ name, role, art }: TitleDetails['cast'][number], order: number) {
  return { id: order + 1, order, name, character: role, profile_path: art ? `/scenes-${art}.svg` : null };
}

function listVideos({ index }: Title, language: string | null) {
  // Eleven characters, like a real YouTube ID: index 7 gives "lab00000007", and its teaser
  // "lab0000000T".
  const key = `lab${String(index).padStart(8, '0')}`;
  const video = { site: 'YouTube', official: true, iso_639_1: language?.slice(0, 2) ?? 'en' };
  // Every title has an English trailer; only every third has one in other languages too.
  if (language && !language.startsWith('en') && index % 3) return [];
  return [
    { ...video, key: `${key.slice(0, -1)}T`, type: 'Teaser' },
    { ...video, key, type: 'Trailer' },
  ];
}

function detailsOf({ index, art, title, type }: Title): TitleDetails {
  const known = showcaseDetails[art];
  if (known) return known;
  const seed = mix(83, index, type.length);
  const [first, second] = [makePerson(mix(seed, 1)), makePerson(mix(seed, 2))];
  // With a seed of 100, a film lasts 78 + 20 = 98 minutes and has 100 % 9 = 1 actor. The cast can
  // be empty, each fourth actor has no role name, and the first, fourth and seventh have no
  // picture.
  return {
    overview: `${first} has kept one secret for nineteen years. Then ${second} steps off the evening boat and asks the only question that matters. ${title} is the story of the night that follows.`,
    genres: [pick(genres, seed), pick(genres, seed + 1 + (seed % 5))],
    minutes: type === 'movie' ? 78 + (seed % 80) : 24 + (seed % 36),
    scene: art,
    cast: Array.from({ length: seed % 9 }, (_, order) => ({
      name: makePerson(mix(seed, order, 3)),
      role: order % 4 === 3 ? '' : makePerson(mix(seed, order, 4)),
      ...(order % 3 && { art: `cast-${1 + (order % 4)}` }),
    })),
  };
}
