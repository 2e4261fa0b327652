import type { Translator } from '@qelvo/i18n';
import { createEmptyUserPlaylist } from '@qelvo/library';
import { useState } from 'react';
import { useParentalAccess } from '../parental/useParentalAccess';
import { ConfirmDeleteModal } from './ConfirmDeleteModal';
import { DetailBatchActionsModal } from './DetailBatchActionsModal';
import { EditPlaylistModal } from './EditPlaylistModal';
import type { PlaylistActions, PlaylistDialog } from './playlistActions';

interface PlaylistDialogsProps<Dialog = PlaylistDialog> {
  readonly dialog: Dialog;
  readonly actions: PlaylistActions;
  readonly t: Translator;
}

/** Shows the open playlist dialog, and above it the PIN dialog when an action needs the PIN. */
export function PlaylistDialogs({ dialog, actions, t }: PlaylistDialogsProps) {
  const { modal, ...access } = useParentalAccess(t);

  switch (dialog.kind) {
    case 'delete':
      return (
        <>
          <ConfirmDeleteModal
            t={t}
            count={dialog.ids.length}
            onConfirm={() => actions.deletePlaylists(dialog.ids, access)}
            onCancel={actions.closeDialog}
          />
          {modal}
        </>
      );
    case 'batch':
      return (
        <>
          <DetailBatchActionsModal
            t={t}
            count={dialog.ids.length}
            onAddToFavorites={() => actions.addToFavorites(dialog.ids, access)}
            onLockSelected={() => actions.lock(dialog.ids)}
            onUnlockSelected={() => actions.unlock(dialog.ids, access)}
            onCancel={actions.closeDialog}
          />
          {modal}
        </>
      );
    case 'edit':
      return (
        <EditPlaylistModal
          playlist={dialog.playlist}
          dialogKind="edit"
          t={t}
          onConfirm={(changes) => actions.saveEdit(dialog.playlist, changes)}
          onCancel={actions.closeDialog}
        />
      );
    case 'create':
      return <NewPlaylistDialog dialog={dialog} actions={actions} t={t} />;
  }
}

const firstIcons = { live: 'US', movie: 'movies', serie: 'series' } as const;

function NewPlaylistDialog(props: PlaylistDialogsProps<Extract<PlaylistDialog, { kind: 'create' }>>) {
  const { dialog, actions, t } = props;
  const [playlist] = useState(() =>
    createEmptyUserPlaylist({
      routeType: dialog.type,
      name: '',
      iconUrl: firstIcons[dialog.type],
      isSystemIcon: true,
      isFavorite: true,
      t,
    }),
  );
  return (
    <EditPlaylistModal
      playlist={playlist}
      dialogKind="create"
      t={t}
      title={t('tv.browse.playlist.createFavorite.title')}
      confirmLabel={t('tv.browse.playlist.action.create')}
      onConfirm={(changes) => actions.saveNew({ ...playlist, ...changes })}
      onCancel={actions.closeDialog}
    />
  );
}
