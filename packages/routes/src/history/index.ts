export { SavedRoute } from './SavedRoute';
