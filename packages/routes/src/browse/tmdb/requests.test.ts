/*
 * Checks which calls reach the TMDB service and which are answered by a shared or remembered
 * request. `setUp` gives each test its own deduper and mocks, so neither call counts nor
 * remembered answers pass from one test to the next.
 */
import { createTmdbNoMatchPayload } from '@qelvo/catalog';
import { expect, test, vi } from 'vitest';
import { createTmdbRequestDeduper } from './requests';

function setUp() {
  const service = {
    enrichItemFromTmdb: vi.fn(async () => createTmdbNoMatchPayload('en')),
    fetchTopCast: vi.fn(async () => []),
    fetchTrailerVideoKey: vi.fn(async (): Promise<string | null> => ' '),
  };
  return { service, requests: createTmdbRequestDeduper(service) };
}

const title = { routeType: 'movie', tmdbId: 7, language: 'en' } as const;

test('a lookup is shared while it runs, language by language, and asked again afterwards', async () => {
  const { service, requests } = setUp();
  const lookUp = (language: string) =>
    requests.requestEnrichment({ itemId: 'a', routeType: 'movie', title: 'A', year: null, language });
  // The first two keys are equal after trimming and lowercasing, so three lookups make two calls.
  await Promise.all([lookUp('en'), lookUp(' EN '), lookUp('de')]);
  expect(service.enrichItemFromTmdb).toHaveBeenCalledTimes(2);
  await lookUp('en');
  expect(service.enrichItemFromTmdb).toHaveBeenCalledTimes(3);
});

test('"no trailer" and "no cast" are remembered, a failure is not', async () => {
  const { service, requests } = setUp();
  service.fetchTrailerVideoKey.mockRejectedValueOnce(new Error('offline'));
  await expect(requests.requestTrailer(title)).rejects.toThrow('offline');
  // The failed request was forgotten, so this one makes the second call. The next gets the
  // remembered null.
  expect(await requests.requestTrailer(title)).toBeNull();
  expect(await requests.requestTrailer(title)).toBeNull();
  expect(service.fetchTrailerVideoKey).toHaveBeenCalledTimes(2);

  // The limit is part of the key: the second 5 reuses an answer, while 6 makes another call.
  for (const limit of [5, 5, 6]) await requests.requestCast({ ...title, limit });
  expect(service.fetchTopCast).toHaveBeenCalledTimes(2);
});
