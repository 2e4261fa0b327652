export { DownloadsRoute } from './DownloadsRoute';
