import { warn } from '@qelvo/common';
import type { Translator } from '@qelvo/i18n';
import { pushAppToast } from '@qelvo/shell';

const stages = {
  saving: { tone: 'info', durationMs: 5000 },
  saved: { tone: 'success', durationMs: 1600 },
  error: { tone: 'error', durationMs: 2600 },
} as const;

/** The latest save for each toast key. Earlier saves no longer change the toast. */
const latestSaves = new Map<string, Promise<void>>();

/** Shows a toast with the progress of a save. A later save of the same list replaces the toast. */
export async function reportOrderSave(save: Promise<void>, key: string, t: Translator) {
  const tell = (stage: keyof typeof stages) =>
    pushAppToast({ key, message: t(`tv.browse.detail.sort.save.${stage}`), ...stages[stage] });
  latestSaves.set(key, save);
  tell('saving');
  const outcome = await save.then(
    () => 'saved' as const,
    (error: unknown) => {
      warn('Failed to save an order', error);
      return 'error' as const;
    },
  );
  if (latestSaves.get(key) !== save) return;
  latestSaves.delete(key);
  tell(outcome);
}
