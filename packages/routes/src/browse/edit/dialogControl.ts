import { reportFailedEdit } from '@qelvo/shell';
import type { ActivationGuard, SuppressionCause } from './activationGuard';
import { dispatchBrowseFocusContent, type EditContext } from './context';

interface DialogControlOptions<Dialog> {
  readonly input: EditContext['input'];
  readonly guard: ActivationGuard;
  get(): Dialog | null;
  show(dialog: Dialog | null): void;
}

/** Closes the open dialog of a list, and runs the action that was chosen in it. */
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
     * Runs `work`, and ignores further presses until it has ended. Then calls the function that `work`
     * returned, unless the dialog was closed meanwhile or `work` has failed.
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
