import { warn } from '@qelvo/common';
import type { Translator } from '@qelvo/i18n';
import { resolveFailureCauseKey } from '../toasts/failures';
import { pushAppToast } from '../toasts/requests';

export function reportFailedEdit(error: unknown, t: Translator) {
  warn('Failed to edit the library', error);
  // Copying a playlist can fail because of its provider, from which the items may have to be fetched first.
  const key = resolveFailureCauseKey(error) ?? 'desktop.download.error.file-operation';
  pushAppToast({ message: t(key), tone: 'error', durationMs: 4000 });
}
