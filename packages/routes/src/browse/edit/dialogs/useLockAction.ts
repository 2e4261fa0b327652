import type { Translator } from '@qelvo/i18n';
import type { DialogAction } from '@qelvo/shell';
import { useBrowseValue } from '../../useBrowse';

/** "Lock" or "Unlock" for a menu; offered only while there is a PIN. */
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
