import { sendAppEvent } from '@qelvo/shell';
import type { EditContext } from './context';
import { findIndexById } from './listOrder';
import type { PlaylistEdit } from './playlistEdit';

/**
 * The actions of a playlist's menu. If the person doesn't enter the right PIN, the menu closes as with
 * "Cancel".
 */
export function createPlaylistActions(context: EditContext, edit: PlaylistEdit) {
  const { input, services, gate, playlists } = context;
  const { dialog } = edit;
  const getList = () => playlists.state.get().playlists;
  const cancel = () => dialog.close('cancel');
  const closeMenu = () => dialog.close('menuChoice');

  return {
    cancel,

    move: (playlistId: string) =>
      dialog.run(async () => {
        await playlists.ensureAllPlaylistsLoaded();
        return () => edit.reordering.startMove(playlistId);
      }),

    copyPlaylistToFavorites: (playlistId: string) =>
      dialog.run(async () => {
        if (!(await gate.mayGiveAway([playlistId]))) return cancel;
        await services.writes.copyPlaylist(playlistId);
        // The copy is listed only in Favorites, so this list stays the same. But the sidebar must count the
        // playlists again.
        sendAppEvent('qelvo:reload-playlists', { source: 'remote-catalog:favorite-copy' });
        return closeMenu;
      }),

    setPlaylistProtection: (playlistId: string, isProtected: boolean) =>
      dialog.run(async () => {
        // Don't use `mayOpenPlaylist` here. It would also let the playlist open without the PIN for some
        // time, even if the playlist is locked again at once.
        if (!isProtected && !(await gate.mayGiveAway([playlistId]))) return cancel;
        await services.writes.lockPlaylists([playlistId], isProtected);
        playlists.replace(
          getList().map((shown) => (shown.id === playlistId ? { ...shown, isProtected } : shown)),
        );
        gate.noteLockChange();
        return closeMenu;
      }),

    openLongPressDeleteConfirm: (playlistId: string) => dialog.show({ kind: 'delete', playlistId }),

    handleConfirmPlaylistLongPressDelete: (playlistId: string) =>
      dialog.run(async () => {
        if (!(await gate.mayGiveAway([playlistId]))) return cancel;
        await services.writes.removePlaylist(playlistId);
        const row = findIndexById(getList(), playlistId);
        playlists.replace(getList().filter(({ id }) => id !== playlistId));
        edit.focusPlaylistAtIndex(row);
        sendAppEvent('qelvo:reload-playlists', { source: 'remote-catalog:batch-delete' });
        return () => dialog.close('playlistDelete');
      }),

    requestEdit(playlistId: string) {
      closeMenu();
      input.get().onRequestEditPlaylist(playlistId);
    },
  };
}
