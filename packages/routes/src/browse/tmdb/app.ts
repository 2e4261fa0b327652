import { createTmdbCooldowns, type TmdbCooldowns } from './cooldowns';
import { type TmdbRequestDeduper, tmdbRequestDeduper } from './requests';

export interface FilmDatabase {
  readonly requests: TmdbRequestDeduper;
  readonly cooldowns: TmdbCooldowns;
}

/** Shared by all browse screens, so that a new screen doesn't repeat the requests of the last one. */
export const appFilmDatabase: FilmDatabase = {
  requests: tmdbRequestDeduper,
  cooldowns: createTmdbCooldowns(),
};
