import type { Translator } from '@qelvo/i18n';
import { ActionDialog, type DialogAction } from '@qelvo/shell';

interface CancelableDialogProps {
  readonly t: Translator;
  readonly title: string;
  /** With it the dialog is a question, and its answers stand side by side; without it, a menu. */
  readonly message?: string;
  /** Those that aren't offered are false. */
  readonly actions: readonly (DialogAction | false)[];
  readonly cancelTone?: DialogAction['tone'];
  readonly onCancel: () => void;
}

/** A dialog whose last action is "Cancel". */
export function CancelableDialog({
  t,
  title,
  message,
  actions,
  cancelTone,
  onCancel,
}: CancelableDialogProps) {
  const cancel = { label: t('tv.browse.action.cancel'), tone: cancelTone, onActivate: onCancel };
  return (
    <ActionDialog
      title={title}
      message={message}
      isStacked={message === undefined}
      actions={[...actions.filter((action) => action !== false), cancel]}
      onCancel={onCancel}
    />
  );
}
