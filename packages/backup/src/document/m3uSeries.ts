import { buildPlaylistId, buildSeriesId } from '@qelvo/catalog';
import { buildStableNumericId } from '@qelvo/common';
import type { Provider, Series } from '@qelvo/library';

/*
 * A backup has no field for the source of a series, and a series of an M3U playlist has no address that would
 * tell it. But its id is made of its provider, its group (its description) and its name, and its number is made
 * of that id. So the number shows which provider is the right one.
 */

/** A backup drops every number of more than 31 bits. */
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
