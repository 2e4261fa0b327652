import type { Translator } from '@qelvo/i18n';
import { ActionDialog } from '../modal/ActionDialog';

interface DeleteFavoritesConfirmModalProps {
  readonly t: Translator;
  readonly onConfirm: () => void;
  readonly onCancel: () => void;
}

export function DeleteFavoritesConfirmModal({ t, onConfirm, onCancel }: DeleteFavoritesConfirmModalProps) {
  return (
    <ActionDialog
      title={t('tv.shell.settings.deleteFavorites.confirm.title')}
      message={t('tv.shell.settings.deleteFavorites.confirm.message')}
      actions={[
        { label: t('tv.browse.delete.action.confirm'), onActivate: onConfirm, tone: 'danger' },
        { label: t('tv.browse.delete.action.cancel'), onActivate: onCancel, hasInitialFocus: true },
      ]}
      onCancel={onCancel}
    />
  );
}
