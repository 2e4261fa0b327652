export { SavedRoute, SearchRoute } from './screens';
