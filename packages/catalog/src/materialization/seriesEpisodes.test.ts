import { type Lab, startLab } from '@qelvo/lab';
import type { Series } from '@qelvo/library';
import { afterAll, afterEach, beforeAll, expect, it, vi } from 'vitest';
import { createLabProvider, createPlaylistProvider, startRun } from '../testing/materialization';

let lab: Lab;
beforeAll(async () => {
  lab = await startLab({ items: 600 });
});
afterEach(() => lab.faults.clear());
afterAll(() => lab.close());

const openSeries = async () => {
  const provider = createLabProvider(lab);
  const run = startRun();
  const listEpisodes = vi.spyOn(run.browser, 'listEpisodesBySeries');
  const [series] = await run.browser.listSeriesByProvider(provider);
  if (!series) throw new Error('The lab has no series.');
  return { ...run, provider, listEpisodes, series: { ...series, playlistId: 'shelf' } as Series };
};

it('fetches episodes once, files them under their series and reads them from the library', async () => {
  const { service, provider, series, listEpisodes } = await openSeries();
  const fetched = await service.ensureSeriesEpisodes(provider, series);
  expect(fetched.length).toBeGreaterThan(0);
  const stored = await service.ensureSeriesEpisodes(provider, series);
  expect(new Set(stored)).toEqual(new Set(fetched));
  expect(stored[0]).toMatchObject({ seriesId: series.id, playlistId: 'shelf', providerId: provider.id });
  expect(listEpisodes).toHaveBeenCalledOnce();
});

it('refreshes episodes without losing them to a failure', async () => {
  const { service, database, provider, series, listEpisodes } = await openSeries();
  const [first, second] = await service.ensureSeriesEpisodes(provider, series);
  if (!first || !second) throw new Error('The series is too short.');

  listEpisodes.mockRejectedValueOnce(new Error('gone'));
  await expect(service.refreshSeriesEpisodes(provider, series)).rejects.toThrow('gone');
  expect(await database.assets.getById(second.id)).not.toBeNull();

  listEpisodes.mockResolvedValueOnce([first]);
  await service.refreshSeriesEpisodes(provider, series);
  expect(await database.assets.listEpisodesBySeries(series.id)).toEqual([first]);

  listEpisodes.mockResolvedValueOnce([]);
  await service.refreshSeriesEpisodes(provider, series);
  expect(await service.ensureSeriesEpisodes(provider, series)).toEqual([]);
  expect(listEpisodes).toHaveBeenCalledTimes(4);
});

it('asks the panel again at every refresh, and loses nothing to a complaint', async () => {
  const { service, provider, series } = await openSeries();
  lab.faults.set({ kind: 'empty', times: 1 });
  expect(await service.ensureSeriesEpisodes(provider, series)).toEqual([]);
  const episodes = await service.refreshSeriesEpisodes(provider, series);
  expect(episodes.length).toBeGreaterThan(0);

  for (const value of ['seasons', 'flat']) {
    lab.faults.set({ kind: 'episodes', value, times: 1 });
    expect(await service.refreshSeriesEpisodes(provider, series)).toEqual(episodes);
  }
  lab.faults.set({ kind: 'says' });
  await expect(service.refreshSeriesEpisodes(provider, series)).rejects.toMatchObject({
    code: 'bad_response',
  });
  expect(await service.ensureSeriesEpisodes(provider, series)).toEqual(episodes);
});

it("finds a playlist's new episodes at a refresh and at an update", async () => {
  const provider = createPlaylistProvider(lab.m3uUrl);
  const { service, database } = startRun();
  const offer = (...numbers: number[]) => {
    const entries = numbers.map(
      (number) => `#EXTINF:-1,Tide S01E0${number}\nhttp://tv.example/${number}.mkv`,
    );
    lab.faults.clear();
    lab.faults.set({ kind: 'says', value: ['#EXTM3U', ...entries].join('\n') });
  };
  offer(1);
  await service.syncProviderCatalog(provider);
  const [series] = await database.series.list();
  if (!series) throw new Error('No series is stored.');
  const readNumbers = async () =>
    (await service.ensureSeriesEpisodes(provider, series)).map(({ sort }) => sort);
  expect(await readNumbers()).toEqual([1]);

  offer(1, 2);
  await service.refreshSeriesEpisodes(provider, series);
  expect(await readNumbers()).toEqual([1, 2]);
  offer();
  await expect(service.refreshSeriesEpisodes(provider, series)).rejects.toMatchObject({
    code: 'empty_playlist',
  });
  expect(await readNumbers()).toEqual([1, 2]);
  offer(2, 3);
  await service.syncProviderCatalog(provider);
  expect(await readNumbers()).toEqual([2, 3]);
});
