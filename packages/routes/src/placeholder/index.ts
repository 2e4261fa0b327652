export { RemoteCatalogRoute, SavedRoute, SearchRoute } from './screens';
