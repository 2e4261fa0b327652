export * from './DeleteFavoritesConfirmModal';
export * from './useFavoritesCleanup';
