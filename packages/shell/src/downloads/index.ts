export * from './DesktopDownloadButton';
export * from './DesktopDownloadsContext';
export * from './errors';
export * from './reference';
