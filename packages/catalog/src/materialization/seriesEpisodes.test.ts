import { type Lab, startLab } from '@qelvo/lab';
import type { Series } from '@qelvo/library';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { createLabProvider, startRun } from '../testing/materialization';

let lab: Lab;
beforeAll(async () => {
  lab = await startLab({ items: 600 });
});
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

it('refreshes episodes without losing them to a failure, and keeps their locks', async () => {
  const { service, database, provider, series, listEpisodes } = await openSeries();
  const [first, second] = await service.ensureSeriesEpisodes(provider, series);
  if (!first || !second) throw new Error('The series is too short.');
  await database.assets.upsert({ ...first, isProtected: true });

  listEpisodes.mockRejectedValueOnce(new Error('gone'));
  await expect(service.refreshSeriesEpisodes(provider, series)).rejects.toThrow('gone');
  expect(await database.assets.getById(second.id)).not.toBeNull();

  listEpisodes.mockResolvedValueOnce([first]);
  await service.refreshSeriesEpisodes(provider, series);
  expect(await database.assets.listEpisodesBySeries(series.id)).toEqual([{ ...first, isProtected: true }]);

  listEpisodes.mockResolvedValueOnce([]);
  await service.refreshSeriesEpisodes(provider, series);
  expect(await service.ensureSeriesEpisodes(provider, series)).toEqual([]);
  expect(listEpisodes).toHaveBeenCalledTimes(4);
});
