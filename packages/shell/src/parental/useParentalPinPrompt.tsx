import type { Translator } from '@qelvo/i18n';
import { useEffect, useState } from 'react';
import { createStore, useStore } from '../store';
import { ParentalPinModal } from './ParentalPinModal';

export interface PinRequest {
  readonly title: string;
  readonly message: string;
  readonly submitLabel?: string;
  readonly cancelLabel?: string;
}

/** Returns the texts of a dialog that asks for the current PIN. */
export const createCurrentPinRequest = (t: Translator): PinRequest => ({
  title: t('tv.shell.parental.state.activeTitle'),
  message: t('tv.shell.parental.pin.prompt.current'),
  submitLabel: t('tv.browse.action.ok'),
  cancelLabel: t('tv.browse.action.cancel'),
});

interface OpenPrompt extends PinRequest {
  readonly id: number;
  answer(pin: string | null): void;
}

function createPinPrompt() {
  const open = createStore<OpenPrompt | null>(null);
  let lastId = 0;
  return {
    open,
    /** Resolves with the digits, or with null when the person cancels or another PIN dialog is still open. */
    requestPin(request: PinRequest): Promise<string | null> {
      if (open.get()) return Promise.resolve(null);
      return new Promise((resolve) => {
        lastId += 1;
        const answer = (pin: string | null) => {
          open.set(null);
          resolve(pin);
        };
        open.set({ ...request, id: lastId, answer });
      });
    },
  };
}

/** Asks for a PIN. The caller must always render `modal`, which is null while no PIN dialog is open. */
export function useParentalPinPrompt() {
  const [prompt] = useState(createPinPrompt);
  const open = useStore(prompt.open, (current) => current);
  // When a screen is closed, its open PIN dialog is cancelled.
  useEffect(() => () => prompt.open.get()?.answer(null), [prompt]);
  return {
    requestPin: prompt.requestPin,
    isOpen: open !== null,
    modal: open && (
      <ParentalPinModal
        key={open.id}
        title={open.title}
        message={open.message}
        submitLabel={open.submitLabel ?? 'OK'}
        cancelLabel={open.cancelLabel ?? 'Cancel'}
        onCancel={() => open.answer(null)}
        onSubmit={open.answer}
      />
    ),
  };
}
