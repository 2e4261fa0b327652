import type { CatalogItem } from '@qelvo/catalog';
import { sendAppEvent } from '@qelvo/shell';
import type { EditContext } from './context';
import type { ItemEdit } from './itemEdit';
import type { ItemTargets } from './itemState';

/** Copies items into the favourite playlist that the person picks. */
export function createFavoritePicker({ input, services }: EditContext, { dialog, dispatch }: ItemEdit) {
  const handleOpenFavoritePicker = (targets: ItemTargets) =>
    dialog.run(async () => {
      await services.ensureDefaultFavoritePlaylists();
      const playlists = await services.library.playlists.listFavorites(input.get().routeType);
      return () => dialog.show({ kind: 'picker', targets, playlists });
    });

  return {
    handleOpenFavoritePicker,

    /** "My List" on the detail page. */
    handleToggleFavorite: ({ id, playlistId }: CatalogItem) =>
      handleOpenFavoritePicker({ playlistId: playlistId ?? '', ids: [id], isBatch: false }),

    handleConfirmFavoritePlaylist: ({ playlistId, ids, isBatch }: ItemTargets, favoritePlaylistId: string) =>
      dialog.run(async () => {
        await services.writes.copyItems(playlistId, ids, favoritePlaylistId);
        sendAppEvent('qelvo:reload-playlists', { source: 'remote-catalog:favorite-copy' });
        return () => {
          if (isBatch) dispatch({ type: 'exit-batch-edit' });
          dialog.close('confirm');
        };
      }),

    /** The shell asks for its name. Nothing is copied, and a selection stays. */
    handleRequestCreateFavoritePlaylist() {
      dialog.close('confirm');
      sendAppEvent('qelvo:create-favorite-playlist');
    },
  };
}
