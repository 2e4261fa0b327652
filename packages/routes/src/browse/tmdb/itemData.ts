import {
  applyTmdbPayloadToItem,
  type CatalogItem,
  readCurrentTmdbPayloadFromMetadataBlob,
  readMatchedTmdbPayloadFromMetadataBlob,
  readTmdbPayloadFromMetadataBlob,
  type TmdbPayload,
} from '@qelvo/catalog';
import { isSeriesRecord } from '@qelvo/library';
import type { TmdbEnrichmentRequest } from './requests';

export const resolveTmdbRouteType = (item: CatalogItem) => (isSeriesRecord(item) ? 'serie' : 'movie');

export const buildEnrichmentRequest = (item: CatalogItem, language: string): TmdbEnrichmentRequest => ({
  itemId: item.id,
  routeType: resolveTmdbRouteType(item),
  title: item.name,
  year: isSeriesRecord(item) ? null : item.year,
  language,
});

export const lacksTmdbPayload = (item: CatalogItem, locale: string) =>
  readCurrentTmdbPayloadFromMetadataBlob(item.metadataBlob, locale) === null;

/**
 * Returns the stored TMDB id of the film or series, or null if the search in the language `locale` found
 * nothing. If there was no such search yet, returns the id that was found in another language.
 */
export function resolveVodDetailTmdbId({ metadataBlob, tmdbId }: CatalogItem, locale: string): number | null {
  const id = readTmdbPayloadFromMetadataBlob(metadataBlob, locale)
    ? readMatchedTmdbPayloadFromMetadataBlob(metadataBlob, locale)?.tmdbId
    : tmdbId;
  return typeof id === 'number' && id > 0 ? id : null;
}

/**
 * Returns the item with TMDB's answer in it. An item that already holds this answer isn't changed, because
 * adding it twice could remove the provider's overview.
 */
export function applyVodDetailTmdbPayload(item: CatalogItem, payload: TmdbPayload): CatalogItem {
  const held = readTmdbPayloadFromMetadataBlob(item.metadataBlob, payload.language);
  const isHeld = held?.language === payload.language && held.tmdbCheckedAt === payload.tmdbCheckedAt;
  return isHeld ? item : applyTmdbPayloadToItem(item, payload);
}

/**
 * Sets `tmdbId`, `tmdbRating` and `tmdbOverview` to TMDB's values for the language `locale`, if the item's
 * `metadataBlob` holds them.
 */
export function localizeTmdbFields(item: CatalogItem, locale: string): CatalogItem {
  const payload = item.metadataBlob && readMatchedTmdbPayloadFromMetadataBlob(item.metadataBlob, locale);
  if (!payload) return item;
  const { tmdbId, tmdbRating } = payload;
  const tmdbOverview = payload.tmdbOverview.trim() ? payload.tmdbOverview : item.tmdbOverview;
  const isSame =
    item.tmdbId === tmdbId && item.tmdbRating === tmdbRating && item.tmdbOverview === tmdbOverview;
  return isSame ? item : { ...item, tmdbId, tmdbRating, tmdbOverview };
}
