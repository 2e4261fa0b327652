export { RemoteCatalogRoute } from './RemoteCatalogRoute';
