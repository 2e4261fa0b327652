import type { Translator } from '@qelvo/i18n';
import { fillText } from '@qelvo/i18n';
import { ActionDialog } from '../modal/ActionDialog';

interface DetailBatchActionsModalProps {
  readonly t: Translator;
  readonly count: number;
  readonly onAddToFavorites: () => void;
  readonly onLockSelected: () => void;
  readonly onUnlockSelected: () => void;
  readonly onCancel: () => void;
}

export function DetailBatchActionsModal({ t, count, ...on }: DetailBatchActionsModalProps) {
  const label = (action: 'addToFavorites' | 'lockSelected' | 'unlockSelected') =>
    t(`tv.browse.parental.batch.action.${action}`);
  return (
    <ActionDialog
      title={t('tv.browse.parental.batch.title')}
      message={fillText(t('tv.browse.parental.batch.message'), { count })}
      isStacked
      actions={[
        { label: label('addToFavorites'), onActivate: on.onAddToFavorites },
        { label: label('lockSelected'), onActivate: on.onLockSelected },
        { label: label('unlockSelected'), onActivate: on.onUnlockSelected },
        { label: t('tv.browse.action.cancel'), onActivate: on.onCancel },
      ]}
      onCancel={on.onCancel}
    />
  );
}
