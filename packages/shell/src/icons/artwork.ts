import filmGold from './art/film-gold.svg';
import filmListGold from './art/film-list-gold.svg';
import liveGold from './art/live-gold.svg';

export { default as appLogo } from './art/qelvo.svg';

/** Pictures that stand in where a channel, film or series has none. */
export const appleCatalogAssets = { liveGold, filmGold, filmListGold };
