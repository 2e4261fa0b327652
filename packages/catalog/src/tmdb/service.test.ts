/*
 * Tests the enrichment service from its public methods down to the requests it sends. Most tests
 * use a scripted fetch function that records each address and answers from lists, so they can
 * check both the result and the order of requests. The last test talks to a lab server instead, to
 * see the headers that really arrive.
 */
import { type Lab, startLab } from '@qelvo/lab';
import { afterEach, expect, it } from 'vitest';
import type { FetchImplementation } from '../contracts';
import { createTmdbEnrichmentService } from './service';

/**
 * Stands in for the film database. `answers` has a list for each path: its first item answers the first
 * request, its second item the second, and so on.
 */
const createDatabase = (answers: Readonly<Record<string, readonly unknown[]>>) => {
  const requests: URL[] = [];
  const fetchImpl: FetchImplementation = async (address) => {
    const url = new URL(address);
    // Counted before the new request is recorded, so the first request for a path gets the item at
    // index 0.
    const earlier = requests.filter(({ pathname }) => pathname === url.pathname).length;
    requests.push(url);
    const answer = answers[url.pathname]?.[earlier];
    // A path without a list, or with a list that is used up, answers 404. Tests rely on this to
    // simulate failures.
    return answer === undefined ? new Response('', { status: 404 }) : Response.json(answer);
  };
  const service = createTmdbEnrichmentService({
    apiKey: 'key',
    baseUrl: 'https://films.example/',
    fetchImpl,
  });
  return { service, requests };
};

const film = (id: number, title: string, changes: object = {}) => ({ id, title, ...changes });
const query = { routeType: 'movie', title: 'Night Ferry', year: 2019, language: 'pt-BR' } as const;

// In the second case all titles are equal. Film 1 falls behind by its year, film 2 because a
// backdrop scores 1 and a poster 2, and film 4 beats film 3 with 5 votes to 3.
it.each([
  [
    'the same original title before a similar one of the same year',
    [
      film(1, 'The Night Ferry', { release_date: '2019-01-01', vote_count: 900 }),
      film(2, 'Balsa Noturna', { original_title: 'Night Ferry' }),
    ],
    2,
  ],
  [
    'the year, then the poster, then the votes',
    [
      film(1, 'Night Ferry', { release_date: '1987-01-01', poster_path: '/p', vote_count: 99 }),
      film(2, 'Night Ferry', { release_date: '2019-05-05', backdrop_path: '/b', vote_count: 99 }),
      film(3, 'Night Ferry', { release_date: '2019-05-05', poster_path: '/p', vote_count: 3 }),
      film(4, 'Night Ferry', { release_date: '2019-05-05', poster_path: '/p', vote_count: 5 }),
    ],
    4,
  ],
])('prefers %s', async (_, results, best) => {
  // Only the search has an answer. The details request gets a 404, and the match must survive
  // that.
  const { service, requests } = createDatabase({ '/search/movie': [{ results }] });
  const payload = await service.enrichItemFromTmdb(query);
  expect(payload).toMatchObject({ tmdbId: best, tmdbMatchStatus: 'matched', language: 'pt-BR' });
  // A single search is expected, because an equal title ends the loop over the languages.
  expect(requests.map(({ pathname }) => pathname)).toEqual(['/search/movie', `/movie/${best}`]);
});

it('tries the next language while nothing fits, and remembers that nothing did', async () => {
  // The year agrees, but the titles share no word, so the year alone must not make a match.
  const strangers = { results: [film(1, 'Something else', { release_date: '2019-01-01' })] };
  const { service, requests } = createDatabase({ '/search/movie': [strangers, strangers, strangers] });
  const payload = await service.enrichItemFromTmdb(query);
  expect(payload).toMatchObject({ tmdbId: null, tmdbMatchStatus: 'no-match', language: 'pt-BR' });
  // The last attempt has no language, so its address lacks the parameter and `get` returns null.
  expect(requests.map((url) => url.searchParams.get('language'))).toEqual(['pt-BR', 'pt', null]);
});

it('fails with the search, so that a broken database is not taken for a missing film', async () => {
  await expect(createDatabase({}).service.enrichItemFromTmdb(query)).rejects.toThrow(
    'TMDB request failed with status 404',
  );
});

it('weighs trailers by publisher, language and kind', async () => {
  const video = (key: string, type: string, official: boolean, language: string) => ({
    key,
    type,
    official,
    iso_639_1: language,
    site: 'YouTube',
  });
  const results = [
    video('teaser', 'Teaser', true, 'fr'),
    video('unofficial', 'Trailer', false, 'pt'),
    { ...video('elsewhere', 'Trailer', true, 'pt'), site: 'Other' },
  ];
  // The first language finds no videos and the second finds all three. Any further request gets a
  // 404, which must not discard what was found.
  const { service } = createDatabase({ '/movie/7/videos': [{ results: [] }, { results }] });
  const key = await service.fetchTrailerVideoKey({ routeType: 'movie', tmdbId: 7, language: 'pt-BR' });
  expect(key).toBe('unofficial');
});

/**
 * Kept outside the test so that the hook closes the server even when an expectation fails. It
 * stays undefined in the tests before, hence the `?.`.
 */
let lab: Lab | undefined;
afterEach(() => lab?.close());

it('finds a film, its cast and its trailer with a token that stays out of the addresses', async () => {
  lab = await startLab({ items: 200 });
  const { url: baseUrl, token: apiKey } = lab.filmDatabase;
  const service = createTmdbEnrichmentService({ apiKey, baseUrl });
  const search = await fetch(`${baseUrl}/movie/1?api_key=any`).then((response) => response.json());
  // Forgets the direct request above, which has a key in its address and no authorization header
  // and would fail the checks below.
  lab.requests.length = 0;

  // Written the way a provider might. The year is passed as null, so it has to come from the
  // title.
  const title = `EN | ${search.title} (${search.release_date.slice(0, 4)}) [1080p]`;
  const payload = await service.enrichItemFromTmdb({ routeType: 'movie', title, year: null, language: 'en' });
  expect(payload).toMatchObject({
    tmdbMatchStatus: 'matched',
    tmdbGenres: search.genres.map(({ name }: { name: string }) => name),
  });

  const item = { routeType: 'movie', tmdbId: payload?.tmdbId ?? null, language: 'en' } as const;
  expect(await service.fetchTrailerVideoKey(item)).toBeTruthy();
  expect((await service.fetchTopCast({ ...item, limit: 2 })).length).toBeLessThanOrEqual(2);
  // Search, details, videos and credits make at least four requests. Without this check, the loop
  // below would also pass on an empty list.
  expect(lab.requests.length).toBeGreaterThan(3);
  for (const request of lab.requests) {
    expect(request.url).not.toContain(apiKey);
    expect(request.headers.authorization).toBe(`Bearer ${apiKey}`);
  }
});
