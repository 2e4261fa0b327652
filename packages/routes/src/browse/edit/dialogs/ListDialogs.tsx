import type { Translator } from '@qelvo/i18n';
import type { LibrarySortOption } from '@qelvo/library';
import { useBrowse } from '../../useBrowse';
import { CancelableDialog } from './CancelableDialog';

const sortOptions = [
  ['name-asc', 'az'],
  ['name-desc', 'za'],
  ['added-asc', 'oldest'],
  ['added-desc', 'newest'],
] as const;

interface DetailSortModalProps {
  readonly t: Translator;
  readonly pendingSortOption: LibrarySortOption;
}

export function DetailSortModal({ t, pendingSortOption }: DetailSortModalProps) {
  const { itemActions } = useBrowse().edit;
  return (
    <CancelableDialog
      t={t}
      title={t('tv.browse.detail.sort.title')}
      actions={[
        ...sortOptions.map(([option, text]) => ({
          label: t(`tv.browse.detail.sort.option.${text}`),
          isChosen: option === pendingSortOption,
          onActivate: () => itemActions.handleSelectDetailSortOption(option),
        })),
        {
          label: t('tv.browse.action.ok'),
          tone: 'primary',
          onActivate: () => itemActions.handleConfirmSortModal(pendingSortOption),
        },
      ]}
      onCancel={itemActions.handleCancelDetailSortModal}
    />
  );
}

export function DetailRefreshConfirmModal({ t }: { readonly t: Translator }) {
  const { itemActions } = useBrowse().edit;
  return (
    <CancelableDialog
      t={t}
      title={t('tv.browse.detail.refresh.confirm.title')}
      message={t('tv.browse.detail.refresh.confirm.message')}
      actions={[
        {
          label: t('tv.browse.detail.refresh.confirm.confirm'),
          tone: 'primary',
          onActivate: itemActions.handleConfirmDetailRefresh,
        },
      ]}
      onCancel={itemActions.handleCancelDetailRefreshModal}
    />
  );
}
