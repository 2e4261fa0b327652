import { buildPlaylistId, buildSeriesId } from '@qelvo/catalog';
import { buildStableNumericId } from '@qelvo/common';
import type { Provider, Series } from '@qelvo/library';

/*
 * A backup doesn't say which provider an M3U series came from. But the series' `xtreamId` is a hash of the
 * provider's id, the group's name and the series' name. So `findM3uSeriesSource` computes this hash for every
 * provider, and takes the provider with the same hash.
 */

/** Shortens a number to 31 bits, because the backup format can't hold a longer one. */
const shorten = (number: number) => number % 2 ** 31;

export const keepM3uSeriesNumber = (series: Series): Series =>
  series.sourceSeriesId?.startsWith('m3u:') ? { ...series, xtreamId: shorten(series.xtreamId) } : series;

export const buildM3uSeriesId = (providerId: string, { name, description }: Series) =>
  buildSeriesId(providerId, buildPlaylistId(providerId, 'serie', description), name);

export function findM3uSeriesSource(series: Series, providers: readonly Provider[]) {
  return providers
    .map(({ id }) => ({ providerId: id, seriesId: buildM3uSeriesId(id, series) }))
    .find(({ seriesId }) => shorten(buildStableNumericId(seriesId)) === series.xtreamId);
}
