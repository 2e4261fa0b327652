import { buildPlaylistId, buildSeriesId } from '@qelvo/catalog';
import { buildStableNumericId } from '@qelvo/common';
import type { Provider, Series } from '@qelvo/library';

/*
 * A backup has no field for the provider of a series, and an M3U series has no URL that would show it. But
 * its `xtreamId` is a hash of its id, which is made of provider, group and name. So the right provider is the
 * one whose id leads to the same hash.
 */

/** The backup format can't hold numbers of more than 31 bits. */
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
