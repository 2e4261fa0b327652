export { buildXtreamSeriesInfoUrl } from './addresses';
export { createXtreamRemoteCatalogBrowser, type XtreamBrowserOptions } from './browser';
