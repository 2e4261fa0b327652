export { createM3uCachedCatalogBrowser, type M3uBrowserOptions } from './browser';
export { m3uCachePrefix } from './snapshotStore';
