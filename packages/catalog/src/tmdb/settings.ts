/**
 * The token and the URLs of the film database are set by environment variables when the app is built. Without
 * a token, the film database is never asked.
 */
export const tmdbToken: string = import.meta.env?.VITE_QELVO_TMDB_TOKEN ?? '';

export const tmdbBaseUrl: string =
  import.meta.env?.VITE_QELVO_TMDB_BASE_URL || 'https://api.themoviedb.org/3';

export const tmdbImageBaseUrl: string =
  import.meta.env?.VITE_QELVO_TMDB_IMAGE_BASE_URL || 'https://image.tmdb.org';

/** The film database's web site, where every title has a page. */
export const tmdbSiteUrl: string = import.meta.env?.VITE_QELVO_TMDB_SITE_URL || 'https://www.themoviedb.org';
