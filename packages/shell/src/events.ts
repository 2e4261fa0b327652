import type { AppEventDetails, AppEventName } from './contracts';

type DetailArguments<Name extends AppEventName> = undefined extends AppEventDetails[Name]
  ? [detail?: AppEventDetails[Name]]
  : [detail: AppEventDetails[Name]];

/**
 * Sends an event and returns after all listeners have run. The result is true if a listener has cancelled the
 * event, which is possible only for 'qelvo:content-back-request'.
 */
export function sendAppEvent<Name extends AppEventName>(name: Name, ...[detail]: DetailArguments<Name>) {
  // Without a window there are no listeners.
  if (typeof window === 'undefined') return false;
  const cancelable = name === 'qelvo:content-back-request';
  return !window.dispatchEvent(new CustomEvent(name, { detail, cancelable }));
}

/** Listens until the returned function is called. `detail` is null when the event was sent without one. */
export function onAppEvent<Name extends AppEventName>(
  name: Name,
  listener: (detail: AppEventDetails[Name] | null, event: Event) => void,
  options?: { readonly capture?: boolean },
) {
  const handle = (event: Event) =>
    listener(event instanceof CustomEvent ? (event.detail as AppEventDetails[Name] | null) : null, event);
  window.addEventListener(name, handle, options);
  return () => window.removeEventListener(name, handle, options);
}
