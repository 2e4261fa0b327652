// @vitest-environment happy-dom
import {
  type Asset,
  appLibraryDatabase as library,
  type Playlist,
  type Series,
  appLibraryWrites as writes,
} from '@qelvo/library';
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import {
  disableParentalControl,
  readParentalControlState,
  setParentalControlPin,
  verifyParentalControlPin,
} from './controlState';
import { fnv1aHash, hashPin } from './pinHash';
import { isReferenceProtected } from './protection';

const storageKey = 'qelvo:parental-control:v1';
const sha256Of1234 = 'sha256:03ac674216f3e15c761ee1a5e255f067953623c8b388b4459e13f978d7c846f4';

const playlist = (id: string, isProtected = false) => ({ id, isProtected, type: 'serie' }) as Playlist;
const series = (id: string, isProtected = false) =>
  ({ id, isProtected, playlistId: 'list', currentEpisodeId: null }) as Series;
const asset = (id: string, isProtected = false, seriesId: string | null = null) =>
  ({ id, isProtected, playlistId: 'list', type: 'serie', seriesId }) as Asset;

beforeEach(async () => {
  await library.importSnapshot({
    providers: [],
    guides: [],
    playlists: [playlist('list')],
    series: [series('show')],
    // Earlier versions locked episodes too.
    assets: [asset('film'), asset('episode', true, 'show')],
  });
});
afterEach(() => library.adapter.removeItem(storageKey));

describe('PIN', () => {
  it('is kept as a hash, and only the right one is accepted', async () => {
    expect(await setParentalControlPin('12a4')).toBe(false);
    expect(await library.adapter.getItem(storageKey)).toBeNull();
    expect(await setParentalControlPin(' 1234 ')).toBe(true);
    const stored = JSON.parse((await library.adapter.getItem(storageKey)) ?? '');
    expect(stored).toEqual({ enabled: true, pinHash: sha256Of1234, updatedAt: expect.any(Number) });
    expect(await Promise.all(['1234', '1235', ''].map(verifyParentalControlPin))).toEqual([
      true,
      false,
      false,
    ]);
  });

  it('is still accepted where it was set without digests', async () => {
    expect(fnv1aHash('abc')).toBe('fnv1a:3852a5a0');
    const pinHash = await hashPin('1234', 'fnv1a');
    await library.adapter.setItem(storageKey, JSON.stringify({ enabled: true, pinHash }));
    expect(await verifyParentalControlPin('1234')).toBe(true);
  });

  it.each(['', 'broken', '7', '{"enabled":true}', '{"enabled":true,"pinHash":""}'])(
    'is off when the stored state is %j',
    async (text) => {
      await library.adapter.setItem(storageKey, text);
      expect(await readParentalControlState()).toMatchObject({ enabled: false, updatedAt: 0 });
      expect(await verifyParentalControlPin('')).toBe(false);
    },
  );
});

describe('locks', () => {
  const reference = (kind: 'asset' | 'episode' | 'series' | 'playlist', id: string, seriesId = '') =>
    ({ kind, id, seriesId, playlistId: 'list' }) as Parameters<typeof isReferenceProtected>[0];
  const references = {
    list: reference('playlist', 'list'),
    show: reference('series', 'show'),
    episode: reference('episode', 'episode', 'show'),
    film: reference('asset', 'film'),
    pastProgramme: reference('asset', 'film::catchup::guide'),
  };
  const listLocked = async () => {
    const names = Object.keys(references) as (keyof typeof references)[];
    const answers = await Promise.all(names.map((name) => isReferenceProtected(references[name])));
    return names.filter((_, index) => answers[index]).join(' ');
  };

  it('cover what lies below them', async () => {
    expect(await listLocked()).toBe('');
    await writes.lockItems('list', ['film'], true);
    expect(await listLocked()).toBe('film pastProgramme');
    await writes.lockItems('list', ['show'], true);
    expect(await listLocked()).toBe('show episode film pastProgramme');
    await writes.lockPlaylists(['list', 'gone'], true);
    expect(await listLocked()).toBe('list show episode film pastProgramme');
    await writes.lockPlaylists(['list'], false);
    expect(await listLocked()).toBe('');
  });

  it('hold while their records are absent, as after a restore', async () => {
    await writes.lockItems('list', ['film', 'show'], true);
    await library.importSnapshot(null);
    expect(await listLocked()).toBe('show episode film pastProgramme');
  });

  it('are all gone when the PIN is, and nothing else is', async () => {
    await setParentalControlPin('1234');
    await writes.lockPlaylists(['list'], true);
    await writes.lockItems('list', ['film'], true);
    // While the locks are being cleared, something else renames a film.
    const { listLocks } = library;
    vi.spyOn(library, 'listLocks').mockImplementationOnce(async () => {
      const locks = await listLocks();
      await library.assets.upsert({ ...asset('film', true), name: 'New name' });
      return locks;
    });
    await disableParentalControl({ clearProtectionFlags: true });
    expect(await listLocked()).toBe('');
    expect(await library.assets.getById('film')).toMatchObject({ name: 'New name', isProtected: false });
    expect(await verifyParentalControlPin('1234')).toBe(false);
  });
});
