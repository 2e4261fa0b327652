import type { Translator } from '@qelvo/i18n';
import { fillText } from '@qelvo/i18n';
import { ActionDialog } from '../modal/ActionDialog';

interface ConfirmDeleteModalProps {
  readonly t: Translator;
  readonly count: number;
  readonly onConfirm: () => void;
  readonly onCancel: () => void;
}

export const ConfirmDeleteModal = ({ t, count, onConfirm, onCancel }: ConfirmDeleteModalProps) => (
  <ActionDialog
    title={t('tv.browse.delete.confirmation.title')}
    message={fillText(t('tv.browse.delete.confirmation.message'), { count })}
    actions={[
      { label: t('tv.browse.delete.action.confirm'), onActivate: onConfirm, tone: 'danger' },
      { label: t('tv.browse.delete.action.cancel'), onActivate: onCancel, hasInitialFocus: true },
    ]}
    // Back does not close this dialog: one of its buttons has to be chosen.
    onCancel={() => {}}
  />
);
