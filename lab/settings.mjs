// The lab is an invented provider on this computer, for tests and development. This file is plain JavaScript,
// because the build scripts read it too.

export const filmDatabaseToken = 'lab.film-database.token';

/** The build contains this text in place of the lab's base URL, which is known only when the lab runs. */
export const labPlaceholder = '{lab}';

/**
 * With these values, the app uses the lab instead of the real web services. They are built into the app for
 * `npm run dev`, for screenshots and for the tests in `e2e`.
 */
export const labSettings = {
  VITE_QELVO_API_BASE_URL: labPlaceholder,
  VITE_QELVO_DRIVE_BASE_URL: labPlaceholder,
  VITE_QELVO_TMDB_BASE_URL: `${labPlaceholder}/3`,
  VITE_QELVO_TMDB_IMAGE_BASE_URL: labPlaceholder,
  VITE_QELVO_TMDB_TOKEN: filmDatabaseToken,
};
