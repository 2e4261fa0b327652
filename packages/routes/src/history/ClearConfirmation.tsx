/*
 * Waits for the app event that requests clearing, asks the user, and then empties the stored
 * history. The parent learns of it through `onCleared`, after the store has finished.
 */
import type { Translator } from '@qelvo/i18n';
import { appUserStateStore } from '@qelvo/library';
import { ActionDialog, onAppEvent, reportFailedEdit } from '@qelvo/shell';
import { useEffect, useState } from 'react';

interface ClearConfirmationProps {
  readonly t: Translator;
  readonly onCleared: () => void;
}

/** The header's "clear history" action opens this dialog, which clears the history when it is confirmed. */
export function ClearConfirmation({ t, onCleared }: ClearConfirmationProps) {
  const [isOpen, setIsOpen] = useState(false);
  // The effect hands back the result of `onAppEvent`, so React runs it as the cleanup on unmount.
  useEffect(() => onAppEvent('qelvo:history-clear-request', () => setIsOpen(true)), []);
  const closeHistoryClearConfirm = () => setIsOpen(false);

  async function handleConfirmClearHistory() {
    try {
      // The order matters: if clearing fails, neither of the next two calls runs, so the dialog
      // stays open for another try.
      await appUserStateStore.clearHistory();
      onCleared();
      closeHistoryClearConfirm();
    } catch (error) {
      reportFailedEdit(error, t);
    }
  }

  // This return must stay below the hooks. The component remains mounted while closed and keeps
  // listening.
  if (!isOpen) return null;
  return (
    <ActionDialog
      title="Clear history"
      message="This will clear all history entries."
      actions={[
        {
          label: t('tv.browse.delete.action.confirm'),
          onActivate: handleConfirmClearHistory,
          tone: 'danger',
        },
        { label: t('tv.browse.delete.action.cancel'), onActivate: closeHistoryClearConfirm },
      ]}
      onCancel={closeHistoryClearConfirm}
    />
  );
}
