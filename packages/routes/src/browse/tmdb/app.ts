import { createTmdbCooldowns, type TmdbCooldowns } from './cooldowns';
import { type TmdbRequestDeduper, tmdbRequestDeduper } from './requests';

export interface FilmDatabase {
  readonly requests: TmdbRequestDeduper;
  readonly cooldowns: TmdbCooldowns;
}

/** One for all screens: what has been asked stays asked when a screen is left. */
export const appFilmDatabase: FilmDatabase = {
  requests: tmdbRequestDeduper,
  cooldowns: createTmdbCooldowns(),
};
