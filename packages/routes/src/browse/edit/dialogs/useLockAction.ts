import type { Translator } from '@qelvo/i18n';
import type { DialogAction } from '@qelvo/shell';
import { useBrowseValue } from '../../useBrowse';

/** Returns the action "Lock" or "Unlock" for a menu, or false while no PIN is set or `record` is null. */
export function useLockAction(
  t: Translator,
  record: { readonly isProtected: boolean } | null,
  setProtection: (isProtected: boolean) => void,
): DialogAction | false {
  const isEnabled = useBrowseValue(({ gate }) => gate.isParentalControlEnabled());
  return (
    isEnabled &&
    record !== null && {
      id: 'lock',
      label: t(`tv.browse.parental.action.${record.isProtected ? 'unlock' : 'lock'}`),
      onActivate: () => setProtection(!record.isProtected),
    }
  );
}
