import { onAppEvent, type ReloadPlaylistsSource } from '@qelvo/shell';
import type { EditContext } from './context';
import { createFavoritePicker } from './favoritePicker';
import { bindDetailHeaderActions } from './headerActions';
import { createItemActions } from './itemActions';
import { createItemEdit } from './itemEdit';
import { createPlaylistActions } from './playlistActions';
import { createPlaylistEdit } from './playlistEdit';

/** After one of these actions of the header, no playlist stays selected for a batch. */
const selectionEnds: readonly (ReloadPlaylistsSource | undefined)[] = [
  'playlist-management:create',
  'playlist-management:delete',
  'playlist-management:protection',
];

export function createEdit(context: EditContext) {
  const items = createItemEdit(context);
  const playlists = createPlaylistEdit(context);

  return {
    items,
    playlists,
    itemActions: createItemActions(context, items),
    playlistActions: createPlaylistActions(context, playlists),
    favorites: createFavoritePicker(context, items),

    /**
     * Called when Back is pressed. If a card is being moved, cancels the move and returns true, and Back does
     * nothing else.
     */
    claimsBack: () => items.reordering.cancelMove() || playlists.reordering.cancelMove(),

    /** Handles what the person does in the header, until the returned function is called. */
    listen() {
      const unbindHeader = bindDetailHeaderActions(context, items);
      const stopListening = onAppEvent('qelvo:reload-playlists', (detail) => {
        if (selectionEnds.includes(detail?.source)) playlists.clearSelectedBatchPlaylistIds();
      });
      return () => {
        unbindHeader();
        stopListening();
      };
    },
  };
}

export type BrowseEdit = ReturnType<typeof createEdit>;
