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

export function findM3uSeriesSource({ name, description, xtreamId }: Series, providers: readonly Provider[]) {
  return providers
    .map(({ id }) => ({
      providerId: id,
      seriesId: buildSeriesId(id, buildPlaylistId(id, 'serie', description), name),
    }))
    .find(({ seriesId }) => shorten(buildStableNumericId(seriesId)) === xtreamId);
}
