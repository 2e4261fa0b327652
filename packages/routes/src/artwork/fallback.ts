import type { ContentType } from '@qelvo/library';
import { appleCatalogAssets } from '@qelvo/shell';

const { liveGold, filmGold, filmListGold } = appleCatalogAssets;
const fallbackArtwork = { live: liveGold, movie: filmGold, serie: filmListGold };

/** Returns the URL of the drawing that is shown for a missing picture. */
export const resolveFallbackArtworkUrl = (type: ContentType): string => fallbackArtwork[type];
