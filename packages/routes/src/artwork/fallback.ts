import type { ContentType } from '@qelvo/library';
import { appleCatalogAssets } from '@qelvo/shell';

const { liveGold, filmGold, filmListGold } = appleCatalogAssets;
const fallbackArtwork = { live: liveGold, movie: filmGold, serie: filmListGold };

export const resolveFallbackArtworkUrl = (type: ContentType): string => fallbackArtwork[type];
