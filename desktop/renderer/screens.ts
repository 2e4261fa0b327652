import { PlaybackOverlay, SettingsRoute } from '@qelvo/routes';
import { createScreenLoader, type ShellScreens } from '@qelvo/shell';

/** Most screens load when they are first shown, so that the window opens without waiting for them. */
export const screens: ShellScreens = {
  remoteCatalog: createScreenLoader(async () => (await import('@qelvo/routes/browse')).RemoteCatalogRoute),
  saved: createScreenLoader(async () => (await import('@qelvo/routes/history')).SavedRoute),
  search: createScreenLoader(async () => (await import('@qelvo/routes/search')).SearchRoute),
  downloads: createScreenLoader(async () => (await import('@qelvo/routes/downloads')).DownloadsRoute),
  providers: createScreenLoader(async () => (await import('@qelvo/routes/providers')).ProvidersRoute),
  SettingsRoute,
  PlaybackOverlay,
};
