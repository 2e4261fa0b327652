import { buildTmdbImageUrl, type CatalogItem, resolveTmdbImageUrl } from '@qelvo/catalog';
import { resolvePictureUrl } from '@qelvo/library';

export type ArtworkSurface = 'list' | 'preview' | 'detail';

export interface ArtworkChoice {
  readonly url: string | null;
  /** A "provider" picture can be large and its server slow, so `ProviderArtworkCanvas` must show it. */
  readonly sourceType: 'tmdb' | 'provider' | 'local';
  readonly width: number;
  readonly height: number;
}

const surfaces = {
  list: { tmdbSize: 'w500', width: 160, height: 240 },
  preview: { tmdbSize: 'w780', width: 640, height: 360 },
  detail: { tmdbSize: 'w1280', width: 1280, height: 720 },
} as const;

const tmdbImagePrefix = buildTmdbImageUrl('', '');

const getTmdbUrl = (item: CatalogItem, imageType: 'poster' | 'backdrop') =>
  item.metadataBlob ? resolvePictureUrl(resolveTmdbImageUrl(item, imageType)) : null;

export const getPosterUrl = (item: CatalogItem): string | null =>
  resolvePictureUrl(item.iconUrl) ?? getTmdbUrl(item, 'poster');

/** Returns TMDB's picture in a size that suits `surface`, or else the provider's picture. */
export function resolveVodArtwork(input: {
  readonly item: CatalogItem;
  readonly surface: ArtworkSurface;
}): ArtworkChoice {
  const { item, surface } = input;
  const { tmdbSize, ...box } = surfaces[surface];
  const backdrop = surface === 'list' ? null : getTmdbUrl(item, 'backdrop');
  const url = backdrop ?? getTmdbUrl(item, 'poster') ?? resolvePictureUrl(item.iconUrl);
  if (url?.startsWith(tmdbImagePrefix)) {
    return { ...box, sourceType: 'tmdb', url: url.replace(/\/t\/p\/(original|w\d+)\//, `/t/p/${tmdbSize}/`) };
  }
  return { ...box, sourceType: url && /^https?:\/\//i.test(url) ? 'provider' : 'local', url };
}
