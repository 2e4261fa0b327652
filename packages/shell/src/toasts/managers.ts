/*
 * Turns the app's toast and spinner events into React state. Each event is normalised, dropped if
 * nothing usable comes out, and then applied to the current list by a function from `./lists`.
 * Toasts also need timers, which an effect brings into line with the list after each change. The
 * spinner scope is the sending side: it raises the events that the spinner manager receives.
 */
import { useEffect, useRef, useState } from 'react';
import { onAppEvent } from '../events';
import { applySpinnerRequest, type SpinnerRecord, showToast, type ToastRecord } from './lists';
import {
  hideAppSpinner,
  nextSpinnerId,
  nextToastId,
  normalizeSpinnerInput,
  normalizeToastInput,
  showAppSpinner,
} from './requests';

interface ToastTimer {
  readonly version: number;
  readonly handle: ReturnType<typeof setTimeout>;
}

/** Returns the toasts to show, oldest first. */
export function useAppToastManager(limit?: number) {
  const [toasts, setToasts] = useState<readonly ToastRecord[]>([]);
  // Kept outside the state, since starting or stopping a timer must not cause a redraw.
  const timers = useRef(new Map<string, ToastTimer>()).current;

  useEffect(
    () =>
      onAppEvent('qelvo:toast', (detail) => {
        const toast = normalizeToastInput(detail);
        // Taken outside the state updater, because React may run an updater twice, and both runs
        // must give the same id.
        const id = nextToastId();
        if (toast) setToasts((shown) => showToast(shown, toast, id, limit));
      }),
    [limit],
  );

  useEffect(() => {
    const versions = new Map(toasts.map(({ id, version }) => [id, version]));
    for (const [id, timer] of timers) {
      // A removed toast has no version here, and an updated one has a higher version; both lose
      // their timer. If a toast goes from version 1 to 2, the loop below starts its full time
      // again, while the other toasts' timers run on.
      if (versions.get(id) === timer.version) continue;
      clearTimeout(timer.handle);
      timers.delete(id);
    }
    for (const { id, version, persistent, durationMs } of toasts) {
      if (persistent || timers.has(id)) continue;
      const remove = () => setToasts((shown) => shown.filter((toast) => toast.id !== id));
      timers.set(id, { version, handle: setTimeout(remove, durationMs) });
    }
  }, [toasts, timers]);

  // Kept apart from the effect above, whose cleanup would run on every change of the list and
  // restart all timers.
  useEffect(
    () => () => {
      for (const { handle } of timers.values()) clearTimeout(handle);
      timers.clear();
    },
    [timers],
  );

  return { toasts };
}

/** Returns the spinner of the latest request that hasn't ended, or undefined if there is none. */
export function useAppSpinnerManager() {
  const [records, setRecords] = useState<readonly SpinnerRecord[]>([]);
  useEffect(
    () =>
      onAppEvent('qelvo:spinner', (detail) => {
        const request = normalizeSpinnerInput(detail);
        if (request) setRecords((current) => applySpinnerRequest(current, request));
      }),
    [],
  );
  // If B starts while A is active, B is shown; once B ends, A appears again.
  return { spinner: records.at(-1) };
}

interface SpinnerScopeOptions {
  readonly id?: string;
  readonly active: boolean;
  readonly message?: string;
}

/** Shows the spinner while `active` is true, and hides it when the component is unmounted. */
export function useAppSpinnerScope({ id, active, message }: SpinnerScopeOptions) {
  // Fixed at the first render, so a later change of `id` has no effect. Hiding goes by this id
  // alone, so two components with the same one would end each other's spinner.
  const [scopeId] = useState(() => id?.trim() || nextSpinnerId());
  useEffect(() => {
    if (active) showAppSpinner(message, scopeId);
    else hideAppSpinner(scopeId);
  }, [scopeId, active, message]);
  // As a cleanup of the effect above, this would also hide the spinner briefly on each new
  // message.
  useEffect(() => () => hideAppSpinner(scopeId), [scopeId]);
  return scopeId;
}
