import type { CatalogItem } from '@qelvo/catalog';
import { sendAppEvent } from '@qelvo/shell';
import type { EditContext } from './context';
import type { ItemEdit } from './itemEdit';
import type { ItemTargets } from './itemState';

/** Copies items into the favourite playlist that the person picks. */
export function createFavoritePicker(context: EditContext, { dialog, dispatch }: ItemEdit) {
  const { input, services, playlists, place, saved } = context;
  const handleOpenFavoritePicker = (targets: ItemTargets) =>
    dialog.run(async () => {
      await services.writes.ensureDefaultFavoritePlaylists();
      const favorites = await services.library.playlists.listFavorites(input.get().routeType);
      return () => dialog.show({ kind: 'picker', targets, playlists: favorites });
    });

  return {
    handleOpenFavoritePicker,

    /** Called by the button "My List" on the detail page. */
    handleToggleFavorite: (item: CatalogItem) =>
      handleOpenFavoritePicker({
        playlistId: item.playlistId ?? '',
        ids: [item.id],
        isBatch: false,
        item,
      }),

    handleConfirmFavoritePlaylist: (targets: ItemTargets, favoritePlaylistId: string) =>
      dialog.run(async () => {
        const { playlistId, ids, isBatch, item } = targets;
        await services.writes.copyItems(playlistId, ids, favoritePlaylistId, item);
        saved.noteCopies();
        if (favoritePlaylistId === place.state.get().openedPlaylistId) playlists.reload();
        sendAppEvent('qelvo:reload-playlists', { source: 'remote-catalog:favorite-copy' });
        return () => {
          if (isBatch) dispatch({ type: 'exit-batch-edit' });
          dialog.close('confirm');
        };
      }),

    /**
     * Opens a dialog that asks for the new playlist's name. The selected items aren't copied into this
     * playlist, but stay selected.
     */
    handleRequestCreateFavoritePlaylist() {
      dialog.close('confirm');
      sendAppEvent('qelvo:create-favorite-playlist');
    },
  };
}
