import type { ProviderDraft } from '../draft';
import {
  type ProviderQrAnswer,
  type ProviderQrFormType,
  type ProviderQrStatus,
  resolveProviderQrPayload,
  type TypedInputService,
} from './typedInput';

const providerQrPollMs = 3000;
const providerQrRetryDelayMs = 1800;

interface PhoneHandOffState {
  readonly status: ProviderQrStatus;
  /** Null until there is a code to scan. */
  readonly pairUrl: string | null;
  readonly error: string | null;
}

export const initialPhoneHandOffState: PhoneHandOffState = { status: 'pending', pairUrl: null, error: null };

interface PhoneHandOffOptions {
  readonly formType: ProviderQrFormType;
  readonly service: TypedInputService;
  /**
   * Returns true while another action of the Providers screen runs. During that time, the service isn't asked
   * whether the phone has sent data.
   */
  readonly isBusy: () => boolean;
  readonly onChange: (state: PhoneHandOffState) => void;
  /** Fills in the form and sends it. Resolves to true when the provider was added. */
  readonly onFields: (fields: Partial<ProviderDraft>) => Promise<boolean>;
  readonly onUnusableFields: () => void;
  /** Shown for failures that have no message of their own. */
  readonly genericError: string;
}

/**
 * Keeps a QR code ready to scan. When a phone has sent the form's fields, calls `onFields` with them. Call the
 * returned function to stop.
 */
export const startPhoneHandOff = (options: PhoneHandOffOptions): (() => void) => {
  const { formType, service, isBusy, onChange, onFields, onUnusableFields, genericError } = options;
  let state = initialPhoneHandOffState;
  let session = new AbortController();

  const show = (changes: Partial<PhoneHandOffState>) => {
    state = { ...state, ...changes };
    onChange(state);
  };

  async function openSession() {
    session.abort();
    session = new AbortController();
    const { signal } = session;
    // While there is no QR code, the last error stays visible during the next try, so that it doesn't
    // flicker.
    if (state.pairUrl) show(initialPhoneHandOffState);
    try {
      const { sessionId, pairUrl } = await service.createProviderQrSession(formType, signal);
      if (signal.aborted) return;
      show({ status: 'pending', pairUrl, error: null });
      follow(sessionId, signal);
    } catch (error) {
      fail(error, signal);
    }
  }

  function renewLater(signal: AbortSignal) {
    const timer = setTimeout(openSession, providerQrRetryDelayMs);
    signal.addEventListener('abort', () => clearTimeout(timer));
  }

  function fail(error: unknown, signal: AbortSignal) {
    if (signal.aborted) return;
    const status = state.pairUrl ? state.status : 'invalid';
    show({ status, error: error instanceof Error ? error.message : genericError });
    renewLater(signal);
  }

  function follow(sessionId: string, signal: AbortSignal) {
    /**
     * True when `poll` must stop asking, because an answer is being handled or the QR code no longer works.
     */
    let isSettled = false;

    function giveUp(error: unknown) {
      isSettled = true;
      fail(error, signal);
    }

    async function poll() {
      if (isSettled || isBusy()) return;
      try {
        const { status } = await service.getProviderQrStatus(sessionId, signal);
        // Answers can come out of order: a later one may have been handled already.
        if (!signal.aborted && !isSettled) await act(status);
      } catch (error) {
        if (!isSettled) giveUp(error);
      }
    }

    async function act(status: ProviderQrStatus) {
      isSettled = status !== 'pending' && status !== 'consumed';
      show({ status });
      if (status === 'ready') await consume().catch(giveUp);
      else if (isSettled) renewLater(signal);
    }

    async function consume() {
      const answer = await service.consumeProviderQrSession(sessionId, signal);
      if (signal.aborted) return;
      show({ status: answer.status });
      if (answer.status === 'ready') return handOver(answer);
      isSettled = answer.status === 'expired' || answer.status === 'invalid';
      if (!isSettled) return;
      show({ error: genericError });
      renewLater(signal);
    }

    async function handOver(answer: ProviderQrAnswer) {
      const isSameForm = (answer.formType ?? formType) === formType;
      const fields = isSameForm ? resolveProviderQrPayload(formType, answer.fields) : null;
      // The service hands out the phone's fields only once, so any further try needs a new code.
      if (!fields) onUnusableFields();
      else if (!isBusy() && (await onFields(fields))) return;
      if (!signal.aborted) await openSession();
    }

    const timer = setInterval(poll, providerQrPollMs);
    signal.addEventListener('abort', () => clearInterval(timer));
    void poll();
  }

  void openSession();
  return () => session.abort();
};
