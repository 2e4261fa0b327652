import { fillText } from '@qelvo/i18n';
import type { Translate } from '../contracts';
import { ActionDialog } from '../modal/ActionDialog';

interface DetailBatchActionsModalProps {
  readonly t: Translate;
  readonly count: number;
  readonly onAddToFavorites: () => void;
  readonly onLockSelected: () => void;
  readonly onUnlockSelected: () => void;
  readonly onCancel: () => void;
}

/** What can be done with several playlists or items at once. */
export function DetailBatchActionsModal({ t, count, ...on }: DetailBatchActionsModalProps) {
  const label = (action: string) => t(`tv.browse.parental.batch.action.${action}`);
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
