import { type AppSpinnerRequest, type AppToast, normalizeSpinnerMessage } from './requests';

export const defaultToastLimit = 4;

export interface ToastRecord extends AppToast {
  readonly id: string;
  /** Grows with every update of the toast. Each update also starts the toast's display time again. */
  readonly version: number;
}

/**
 * Removes the oldest toasts until the limit is met, but no persistent ones: what they report is still going
 * on.
 */
export function trimAppToastRecords(records: readonly ToastRecord[], limit = defaultToastLimit) {
  let excess = records.length - Math.max(1, Math.floor(limit));
  return records.filter(({ persistent }) => {
    if (persistent || excess <= 0) return true;
    excess -= 1;
    return false;
  });
}

/** Replaces the shown toast that has the same key. If there is none, adds the new toast at the end. */
export function showToast(records: readonly ToastRecord[], toast: AppToast, newId: string, limit?: number) {
  const shown = toast.key && records.find(({ key }) => key === toast.key);
  if (!shown) return trimAppToastRecords([...records, { ...toast, id: newId, version: 1 }], limit);
  return records.map((record) =>
    record === shown ? { ...toast, id: shown.id, version: shown.version + 1 } : record,
  );
}

export interface SpinnerRecord {
  readonly id: string;
  readonly message: string;
}

/** Adds or removes the spinner that a request names. The last record in the result is the one to show. */
export function applySpinnerRequest(records: readonly SpinnerRecord[], request: AppSpinnerRequest) {
  const { id, active, message } = request;
  const others = records.filter((record) => record.id !== id);
  return active ? [...others, { id, message: normalizeSpinnerMessage(message) }] : others;
}
