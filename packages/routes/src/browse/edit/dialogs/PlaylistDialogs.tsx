import { fillText, type Translator } from '@qelvo/i18n';
import { useBrowse, useBrowseValue } from '../../useBrowse';
import { CancelableDialog } from './CancelableDialog';
import { useLockAction } from './useLockAction';

interface PlaylistDialogProps {
  readonly t: Translator;
  readonly playlistId: string;
}

const texts = 'tv.browse.playlistSelection.longPress';

const usePlaylist = (id: string) =>
  useBrowseValue(({ playlists }) => playlists.state.get().playlistsById.get(id) ?? null);

export function PlaylistLongPressActionsModal({ t, playlistId }: PlaylistDialogProps) {
  const actions = useBrowse().edit.playlistActions;
  const playlist = usePlaylist(playlistId);
  const lockAction = useLockAction(t, playlist, (isProtected) =>
    actions.setPlaylistProtection(playlistId, isProtected),
  );
  return (
    <CancelableDialog
      t={t}
      title={fillText(t(`${texts}.title`), { name: playlist?.name || '-' })}
      actions={[
        { label: t(`${texts}.action.move`), onActivate: () => actions.move(playlistId) },
        playlist !== null &&
          !playlist.isFavorite && {
            label: t('tv.browse.playlistSelection.action.copyToFavorites'),
            onActivate: () => actions.copyPlaylistToFavorites(playlistId),
          },
        lockAction,
        {
          label: t(`${texts}.action.delete`),
          tone: 'danger',
          onActivate: () => actions.openLongPressDeleteConfirm(playlistId),
        },
        { label: t(`${texts}.action.edit`), onActivate: () => actions.requestEdit(playlistId) },
      ]}
      onCancel={actions.cancel}
    />
  );
}

export function PlaylistLongPressDeleteConfirmModal({ t, playlistId }: PlaylistDialogProps) {
  const actions = useBrowse().edit.playlistActions;
  const playlist = usePlaylist(playlistId);
  return (
    <CancelableDialog
      t={t}
      title={t(`${texts}.delete.title`)}
      message={fillText(t(`${texts}.delete.message`), { name: playlist?.name || '-' })}
      actions={[
        {
          label: t(`${texts}.delete.confirm`),
          tone: 'danger',
          onActivate: () => actions.handleConfirmPlaylistLongPressDelete(playlistId),
        },
      ]}
      onCancel={actions.cancel}
    />
  );
}
