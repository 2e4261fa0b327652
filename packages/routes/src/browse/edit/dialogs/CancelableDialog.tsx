import type { Translator } from '@qelvo/i18n';
import { ActionDialog, type DialogAction } from '@qelvo/shell';

interface CancelableDialogProps {
  readonly t: Translator;
  readonly title: string;
  /** With a message, the dialog is a question with its buttons side by side. Without one, it is a menu. */
  readonly message?: string;
  /** `false` stands for an action that isn't offered. */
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
