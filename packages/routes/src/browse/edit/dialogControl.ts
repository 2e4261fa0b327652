import { reportFailedEdit } from '@qelvo/shell';
import type { ActivationGuard, SuppressionCause } from './activationGuard';
import { dispatchBrowseFocusContent, type EditContext } from './context';

interface DialogControlOptions<Dialog> {
  readonly input: EditContext['input'];
  readonly guard: ActivationGuard;
  get(): Dialog | null;
  show(dialog: Dialog | null): void;
}

/** Shows and closes the dialogs of a list, and runs the actions that are chosen in them. */
export function createDialogControl<Dialog>({ input, guard, get, show }: DialogControlOptions<Dialog>) {
  const busyDialogs = new Set<Dialog | null>();

  function close(cause: SuppressionCause) {
    guard.arm(cause);
    show(null);
    dispatchBrowseFocusContent();
  }

  return {
    show,
    close,

    /**
     * Runs `work`, unless an earlier `work` of the same dialog is still running. If the dialog is still open
     * afterwards, calls the function that `work` returned.
     */
    async run(work: () => Promise<() => void>) {
      const dialog = get();
      if (busyDialogs.has(dialog)) return;
      busyDialogs.add(dialog);
      try {
        const next = await work();
        if (get() === dialog) next();
      } catch (error) {
        reportFailedEdit(error, input.get().t);
      } finally {
        busyDialogs.delete(dialog);
      }
    },
  };
}
