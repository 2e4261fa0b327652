import filmGold from './art/film-gold.svg';
import filmListGold from './art/film-list-gold.svg';
import liveGold from './art/live-gold.svg';

export { default as appLogo } from './art/qelvo.svg';

/** Pictures for channels, films and series that have none of their own. */
export const appleCatalogAssets = { liveGold, filmGold, filmListGold };
