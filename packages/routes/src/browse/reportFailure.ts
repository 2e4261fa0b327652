import { warn } from '@qelvo/common';
import type { MessageKey } from '@qelvo/i18n';
import { pushAppToast } from '@qelvo/shell';
import { getBrowseErrorMessageKey } from '../references/labels';
import type { BrowseCore } from './contracts';

const errorToastDurationMs = 4000;

/** The same text twice is one toast. */
export const showError = (input: BrowseCore['input'], key: MessageKey) =>
  pushAppToast({ key, tone: 'error', durationMs: errorToastDurationMs, message: input.get().t(key) });

/** Tells the person and the log that something could not be read, and answers with the key of the text. */
export function reportFailure(input: BrowseCore['input'], tag: string, error: unknown): MessageKey {
  const key = getBrowseErrorMessageKey(error);
  warn(tag, error);
  showError(input, key);
  return key;
}
