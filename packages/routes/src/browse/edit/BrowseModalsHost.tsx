import { DetailBatchActionsModal } from '@qelvo/shell';
import { useBrowse, useBrowseInput } from '../useBrowse';
import {
  DetailBatchDeleteConfirmModal,
  FavoritePickerModal,
  LongPressItemActionsModal,
} from './dialogs/ItemDialogs';
import { DetailRefreshConfirmModal, DetailSortModal } from './dialogs/ListDialogs';
import {
  PlaylistLongPressActionsModal,
  PlaylistLongPressDeleteConfirmModal,
} from './dialogs/PlaylistDialogs';
import { useItemEdit, usePlaylistEdit } from './useEdit';

export function BrowseModalsHost() {
  const { itemActions, favorites } = useBrowse().edit;
  const t = useBrowseInput((input) => input.t);
  const playlistDialog = usePlaylistEdit((state) => state.dialog);
  const dialog = useItemEdit((state) => state.dialog);

  switch (playlistDialog?.kind) {
    case 'menu':
      return <PlaylistLongPressActionsModal t={t} playlistId={playlistDialog.playlistId} />;
    case 'delete':
      return <PlaylistLongPressDeleteConfirmModal t={t} playlistId={playlistDialog.playlistId} />;
  }
  switch (dialog?.kind) {
    case 'menu':
      return <LongPressItemActionsModal t={t} targets={dialog.targets} />;
    case 'delete':
      return <DetailBatchDeleteConfirmModal t={t} targets={dialog.targets} />;
    case 'picker':
      return <FavoritePickerModal t={t} targets={dialog.targets} playlists={dialog.playlists} />;
    case 'batch':
      return (
        <DetailBatchActionsModal
          t={t}
          count={dialog.targets.ids.length}
          onAddToFavorites={() => favorites.handleOpenFavoritePicker(dialog.targets)}
          onLockSelected={() => itemActions.setBatchItemProtection(dialog.targets, true)}
          onUnlockSelected={() => itemActions.setBatchItemProtection(dialog.targets, false)}
          onCancel={itemActions.cancel}
        />
      );
    case 'sort':
      return <DetailSortModal t={t} pendingSortOption={dialog.pendingSortOption} />;
    case 'refresh':
      return <DetailRefreshConfirmModal t={t} />;
    default:
      return null;
  }
}
