export * from './ConfirmDeleteModal';
export * from './DetailBatchActionsModal';
export * from './EditPlaylistModal';
export * from './PlaylistPicture';
export * from './PlaylistSystemGlyph';
export { resolveIconOptions, resolvePlaylistSystemGlyph } from './playlistIcons';
export * from './usePlaylistManagement';
