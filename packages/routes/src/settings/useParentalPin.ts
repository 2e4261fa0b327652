import { warn } from '@qelvo/common';
import type { MessageKey, Translator } from '@qelvo/i18n';
import {
  createCurrentPinRequest,
  disableParentalControl,
  isParentalControlEnabled,
  pushAppToast,
  setParentalControlPin,
  useParentalPinPrompt,
  verifyParentalControlPin,
  watchParentalControlState,
} from '@qelvo/shell';
import { useEffect, useState } from 'react';
import { settingsActions } from './actions';

/** The result of asking for the PIN or changing it. A `MessageKey` names the error message. */
type Outcome = 'done' | 'cancelled' | MessageKey;

const invalidPinKey = 'tv.shell.parental.pin.error.invalid';
const storeFailedKey = 'desktop.download.error.file-operation';

const toFeedbackKey = (outcome: Outcome) => (outcome === 'done' || outcome === 'cancelled' ? null : outcome);

function reportStoreFailure(error: unknown): Outcome {
  warn('[settings] PIN not read or not stored', error);
  return storeFailedKey;
}

function useIsLockOn(): boolean {
  const [isEnabled, setEnabled] = useState<boolean | null>(null);
  useEffect(() => {
    // If the parental lock was changed while `stored` was being read, the newer state is kept.
    isParentalControlEnabled().then((stored) => setEnabled((known) => known ?? stored), reportStoreFailure);
    return watchParentalControlState(({ enabled }) => setEnabled(enabled));
  }, []);
  return isEnabled === true;
}

/** Sets, changes and removes the parental PIN, and asks for it. The caller draws `modal`. */
export function useParentalPin(t: Translator) {
  const { requestPin, modal } = useParentalPinPrompt();
  const isEnabled = useIsLockOn();
  const [parentalBusy, setBusy] = useState(false);
  const [parentalFeedbackKey, setFeedbackKey] = useState<MessageKey | null>(null);
  const title = t(
    isEnabled ? 'tv.shell.parental.state.activeTitle' : settingsActions['parental-pin'].titleKey,
  );

  const promptForPin = (prompt: 'current' | 'create' | 'confirm') =>
    requestPin({
      ...createCurrentPinRequest(t),
      title,
      message: t(`tv.shell.parental.pin.prompt.${prompt}`),
    });

  /**
   * Asks for the current PIN if the parental lock is on. Doesn't rely on `isEnabled`, which may be out of
   * date.
   */
  async function verifyCurrentParentalPin(): Promise<Outcome> {
    if (!(await isParentalControlEnabled())) return 'done';
    const pin = await promptForPin('current');
    if (pin === null) return 'cancelled';
    return (await verifyParentalControlPin(pin)) ? 'done' : invalidPinKey;
  }

  async function chooseNewPin(): Promise<Outcome> {
    const pin = await promptForPin('create');
    const repeated = pin === null ? null : await promptForPin('confirm');
    if (repeated === null) return 'cancelled';
    if (pin !== repeated) return 'tv.shell.parental.pin.error.mismatch';
    return (await setParentalControlPin(repeated)) ? 'done' : invalidPinKey;
  }

  async function removePin(): Promise<Outcome> {
    await disableParentalControl({ clearProtectionFlags: true });
    return 'done';
  }

  async function runFlow(change: () => Promise<Outcome>) {
    if (parentalBusy) return;
    setFeedbackKey(null);
    setBusy(true);
    const outcome = await verifyCurrentParentalPin()
      .then((verified) => (verified === 'done' ? change() : verified))
      .catch(reportStoreFailure);
    setFeedbackKey(toFeedbackKey(outcome));
    setBusy(false);
  }

  return {
    isEnabled,
    parentalBusy,
    parentalFeedbackKey,
    title,
    modal,
    setOrChange: () => void runFlow(chooseNewPin),
    handleParentalDisable: () => void runFlow(removePin),

    /**
     * Call this before an action that could get around the parental lock, such as restoring a backup.
     * Resolves to true if the lock is off or the right PIN was entered.
     */
    async ensureAccess(): Promise<boolean> {
      const outcome = await verifyCurrentParentalPin().catch(reportStoreFailure);
      const messageKey = toFeedbackKey(outcome);
      if (messageKey) pushAppToast({ message: t(messageKey), tone: 'error' });
      return outcome === 'done';
    },
  };
}

export type ParentalPin = ReturnType<typeof useParentalPin>;
