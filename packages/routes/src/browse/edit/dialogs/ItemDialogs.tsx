import { fillText, type Translator } from '@qelvo/i18n';
import type { Playlist } from '@qelvo/library';
import { useBrowse, useBrowseValue } from '../../useBrowse';
import type { ItemTargets } from '../itemState';
import { CancelableDialog } from './CancelableDialog';
import { useLockAction } from './useLockAction';

interface ItemDialogProps {
  readonly t: Translator;
  readonly targets: ItemTargets;
}

export function LongPressItemActionsModal({ t, targets }: ItemDialogProps) {
  const { itemActions, favorites } = useBrowse().edit;
  const item = useBrowseValue(({ items }) => items.find(targets.ids[0] ?? null));
  const lockAction = useLockAction(t, item, (isProtected) =>
    itemActions.setBatchItemProtection(targets, isProtected),
  );
  const label = (action: 'move' | 'delete' | 'addToFavorites') =>
    t(`tv.browse.detail.longPress.action.${action}`);
  return (
    <CancelableDialog
      t={t}
      title={fillText(t('tv.browse.detail.longPress.title'), { name: item?.name || '-' })}
      actions={[
        item !== null && { label: label('move'), onActivate: () => itemActions.handleLongPressMove(item.id) },
        { label: label('delete'), onActivate: () => itemActions.handleLongPressDeleteRequest(targets) },
        { label: label('addToFavorites'), onActivate: () => favorites.handleOpenFavoritePicker(targets) },
        lockAction,
      ]}
      cancelTone="primary"
      onCancel={itemActions.cancel}
    />
  );
}

export function DetailBatchDeleteConfirmModal({ t, targets }: ItemDialogProps) {
  const { itemActions } = useBrowse().edit;
  return (
    <CancelableDialog
      t={t}
      title={t('tv.browse.detail.batch.delete.title')}
      message={fillText(t('tv.browse.detail.batch.delete.message'), { count: targets.ids.length })}
      actions={[
        {
          label: t('tv.browse.detail.batch.delete.confirm'),
          tone: 'danger',
          onActivate: () => itemActions.handleConfirmDetailBatchDelete(targets),
        },
      ]}
      onCancel={() => itemActions.handleCancelDetailBatchDelete(targets)}
    />
  );
}

export function FavoritePickerModal(props: ItemDialogProps & { readonly playlists: readonly Playlist[] }) {
  const { t, targets, playlists } = props;
  const { itemActions, favorites } = useBrowse().edit;
  return (
    <CancelableDialog
      t={t}
      title={t('tv.browse.favorite.title')}
      actions={[
        ...playlists.map(({ id, name }) => ({
          id,
          label: name,
          onActivate: () => favorites.handleConfirmFavoritePlaylist(targets, id),
        })),
        {
          label: t('tv.browse.favorite.action.create'),
          tone: 'primary',
          onActivate: favorites.handleRequestCreateFavoritePlaylist,
        },
      ]}
      onCancel={itemActions.cancel}
    />
  );
}
