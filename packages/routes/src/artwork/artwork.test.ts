import { buildTmdbImageUrl } from '@qelvo/catalog';
import { createAsset } from '@qelvo/library/testing';
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { createMatchedBlob } from '../testing/filmData';
import { createProviderArtworkCanvasCache } from './canvasCache';
import { calculateArtworkCoverCrop, fitProviderArtworkDimensions } from './canvasDrawing';
import { resolveVodArtwork } from './choice';
import { createArtworkRequestQueue } from './requestQueue';

const iconUrl = 'http://panel.example/t/p/original/icon.jpg';
const paths = { tmdbPosterPath: '/poster.jpg', tmdbBackdropPath: '/scene.jpg' };

test.each([
  ['list', paths, 'tmdb', buildTmdbImageUrl('w500', '/poster.jpg')],
  ['preview', paths, 'tmdb', buildTmdbImageUrl('w780', '/scene.jpg')],
  ['detail', { tmdbPosterPath: '/poster.jpg' }, 'tmdb', buildTmdbImageUrl('w1280', '/poster.jpg')],
  ['list', { ...paths, language: 'de' }, 'provider', iconUrl],
] as const)('the artwork for the %s with %j', (surface, payload, sourceType, url) => {
  const item = createAsset({ id: 'film', iconUrl, metadataBlob: createMatchedBlob(payload) });
  expect(resolveVodArtwork({ item, surface })).toMatchObject({ sourceType, url });
});

test('pictures are scaled down, never up, and cut in the middle', () => {
  const fitIntoPoster = (width: number, height: number) =>
    fitProviderArtworkDimensions({ width, height }, { width: 512, height: 768 });
  expect(fitIntoPoster(2000, 1000)).toEqual({ width: 512, height: 256 });
  expect(fitIntoPoster(300, 450)).toEqual({ width: 300, height: 450 });
  expect(calculateArtworkCoverCrop({ width: 500, height: 200 }, { width: 50, height: 100 })).toEqual({
    x: 200,
    y: 0,
    width: 100,
    height: 200,
  });
});

describe("the cache of providers' pictures", () => {
  beforeEach(() => void vi.useFakeTimers());
  afterEach(() => void vi.useRealTimers());

  function setUp() {
    const running = new Map<string, (picture: HTMLCanvasElement | null) => void>();
    const cache = createProviderArtworkCanvasCache({
      scheduleRequest: createArtworkRequestQueue(6),
      loadPicture(url, answer) {
        running.set(url, answer);
        return () => running.delete(url);
      },
    });
    function load(url: string, width: number, height: number) {
      const picture = { width, height } as HTMLCanvasElement;
      const unsubscribe = cache.subscribe(url, () => {});
      running.get(url)?.(picture);
      return { picture, unsubscribe };
    }
    return { cache, running, load };
  }

  test('asks for six at once, gives each up after 8 seconds, and tries again only after 10 minutes', () => {
    const { cache, running } = setUp();
    const answer = vi.fn();
    for (const url of 'abcdefghijkl') cache.subscribe(url, (picture) => answer(url, picture));
    vi.advanceTimersByTime(7999);
    expect([...running.keys()].join('')).toBe('abcdef');
    vi.advanceTimersByTime(1);
    expect([...running.keys()].join('')).toBe('ghijkl');
    vi.advanceTimersByTime(8000);
    expect(answer.mock.calls).toEqual([...'abcdefghijkl'].map((url) => [url, null]));

    vi.advanceTimersByTime(9 * 60_000);
    cache.subscribe('a', answer);
    expect(running.size).toBe(0);
    vi.advanceTimersByTime(60_000);
    cache.subscribe('a', answer);
    expect(running.has('a')).toBe(true);
  });

  test('shares a load, and ends it or takes it from the queue when the last card leaves', () => {
    const { cache, running } = setUp();
    const answer = vi.fn();
    const [first, second, waiting] = ['a', ' a ', ...'bcdefgh']
      .map((url) => cache.subscribe(url, () => answer(url)))
      .filter((_, index) => [0, 1, 7].includes(index));
    waiting?.();
    first?.();
    expect([...running.keys()].join('')).toBe('abcdef');
    second?.();
    expect([...running.keys()].join('')).toBe('bcdefh');
    expect(answer).not.toHaveBeenCalled();
  });

  test.each([
    [24, 10, 10],
    [16, 512, 768],
  ])('keeps %d pictures of %d × %d, and any that is shown', (room, width, height) => {
    const { cache, running, load } = setUp();
    const loaded = Array.from({ length: room + 1 }, (_, index) => load(`${index}`, width, height));
    const listReleased = () => loaded.flatMap(({ picture }, index) => (picture.width === 0 ? index : []));
    expect(listReleased()).toEqual([]);
    for (const index of [3, 2, 1]) loaded[index]?.unsubscribe();
    expect(listReleased()).toEqual([3]);
    load('another', width, height);
    expect(listReleased()).toEqual([2, 3]);

    const answer = vi.fn();
    cache.subscribe('1', answer);
    vi.advanceTimersByTime(0);
    expect(answer).toHaveBeenCalledExactlyOnceWith(loaded[1]?.picture);
    expect(running.size).toBe(0);
  });
});
