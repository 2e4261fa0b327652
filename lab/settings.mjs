// Plain JavaScript, because the build scripts read it too.

export const filmDatabaseToken = 'lab.film-database.token';

/** Stands for the lab's base URL, which is known only once the lab runs. */
export const labPlaceholder = '{lab}';

/** The settings of an app that is pointed at the lab: journeys, pictures and `npm run dev` all use these. */
export const labSettings = {
  VITE_QELVO_API_BASE_URL: labPlaceholder,
  VITE_QELVO_DRIVE_BASE_URL: labPlaceholder,
  VITE_QELVO_TMDB_BASE_URL: `${labPlaceholder}/3`,
  VITE_QELVO_TMDB_IMAGE_BASE_URL: labPlaceholder,
  VITE_QELVO_TMDB_TOKEN: filmDatabaseToken,
};
