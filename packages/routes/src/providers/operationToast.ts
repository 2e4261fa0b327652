/*
 * Gives each operation on a provider a single toast by pushing every message under the same key.
 * The caller reports progress first and then either success or an error.
 */
import { pushAppToast, type ToastTone } from '@qelvo/shell';

const providerSuccessToastDurationMs = 2000;
export const providerErrorToastDurationMs = 3200;

type ProviderOperation = 'create' | 'activate' | 'update' | 'delete';

/**
 * A missing id is left out, so creating gives "provider:create", while deleting provider 7 gives
 * "provider:delete:7".
 */
const buildProviderOperationToastKey = (operation: ProviderOperation, providerId?: string) =>
  ['provider', operation, providerId].filter(Boolean).join(':');

export interface OperationToast {
  showProgress(message: string, progress: number): void;
  showSuccess(message: string): void;
  showError(message: string): void;
}

/** One toast shows an operation's progress and then its result. It stays until the operation has ended. */
export function createOperationToast(operation: ProviderOperation, providerId?: string): OperationToast {
  const key = buildProviderOperationToastKey(operation, providerId);
  // Compares with exactly 1, so an import at 0.95 still has the "info" tone.
  const resolveProviderImportProgressTone = (progress: number): ToastTone =>
    progress === 1 ? 'success' : 'info';
  return {
    showProgress: (message, progress) =>
      pushAppToast({
        key,
        message,
        tone: resolveProviderImportProgressTone(progress),
        persistent: true,
        progress,
      }),
    // Unlike progress, a result isn't persistent but has a duration, and it fills the bar to 1.
    showSuccess: (message) =>
      pushAppToast({
        key,
        message,
        tone: 'success',
        durationMs: providerSuccessToastDurationMs,
        progress: 1,
      }),
    showError: (message) =>
      pushAppToast({ key, message, tone: 'error', durationMs: providerErrorToastDurationMs }),
  };
}
