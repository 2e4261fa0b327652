import { buildPlaylistId, buildSeriesId } from '@qelvo/catalog';
import { buildStableNumericId } from '@qelvo/common';
import type { Provider, Series } from '@qelvo/library';

/*
 * A backup has no field for the provider of an M3U series, but the series' `xtreamId` is a hash made from the
 * provider's id, the group and the name. So this hash is computed for every provider, and the right provider
 * is the one whose hash is equal.
 */

/** Shortens a number to 31 bits, because the backup format can't hold a longer one. */
const shorten = (number: number) => number % 2 ** 31;

export const keepM3uSeriesNumber = (series: Series): Series =>
  series.sourceSeriesId?.startsWith('m3u:') ? { ...series, xtreamId: shorten(series.xtreamId) } : series;

export function findM3uSeriesSource({ name, description, xtreamId }: Series, providers: readonly Provider[]) {
  return providers
    .map(({ id }) => ({
      providerId: id,
      seriesId: buildSeriesId(id, buildPlaylistId(id, 'serie', description), name),
    }))
    .find(({ seriesId }) => shorten(buildStableNumericId(seriesId)) === xtreamId);
}
