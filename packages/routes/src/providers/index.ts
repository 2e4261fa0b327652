export { ProvidersRoute } from './ProvidersRoute';
