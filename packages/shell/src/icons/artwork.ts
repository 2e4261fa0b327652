import filmBlack from './art/film-black.svg';
import filmGold from './art/film-gold.svg';
import filmListBlack from './art/film-list-black.svg';
import filmListGold from './art/film-list-gold.svg';
import liveBlack from './art/live-black.svg';
import liveGold from './art/live-gold.svg';

export { default as appLogo } from './art/qelvo.svg';

/** Pictures that stand in where a channel, film or series has none. */
export const appleCatalogAssets = { liveGold, filmGold, filmListGold };

/** The same drawings for light grounds. */
export const blackCatalogAssets = { liveBlack, filmBlack, filmListBlack };
