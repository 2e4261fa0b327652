export * from './controlState';
export * from './ParentalPinModal';
export { hashPin } from './pinHash';
export {
  isCatalogItemProtected,
  isPlaylistProtectedById,
  isReferenceProtected,
  setCatalogItemsProtection,
  setPlaylistsProtection,
} from './protection';
export * from './useParentalAccess';
export * from './useParentalPinPrompt';
