import { warn } from '@qelvo/common';
import type { MessageKey } from '@qelvo/i18n';
import { pushAppToast } from '@qelvo/shell';
import { getBrowseErrorMessageKey } from '../references/labels';
import type { BrowseCore } from './contracts';

const errorToastDurationMs = 4000;

/** `key` is also the toast's key, so the same message never shows in two toasts. */
export const showError = (input: BrowseCore['input'], key: MessageKey) =>
  pushAppToast({ key, tone: 'error', durationMs: errorToastDurationMs, message: input.get().t(key) });

/** Shows a failure as a toast, logs it, and returns the key of the toast's text. */
export function reportFailure(input: BrowseCore['input'], tag: string, error: unknown): MessageKey {
  const key = getBrowseErrorMessageKey(error);
  warn(tag, error);
  showError(input, key);
  return key;
}
