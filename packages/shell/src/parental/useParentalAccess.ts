import type { Translator } from '@qelvo/i18n';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useStore } from '../store';
import { createParentalAccess } from './accessGate';
import { createCurrentPinRequest, useParentalPinPrompt } from './useParentalPinPrompt';

/**
 * The lock as one screen sees it. Before it opens or plays anything, the screen awaits the matching `ensure`
 * operation and goes on only with true. It draws `modal`, and tells which playlist it has open.
 */
export function useParentalAccess(t: Translator) {
  const { requestPin, modal, isOpen } = useParentalPinPrompt();
  const translate = useRef(t);
  useLayoutEffect(() => {
    translate.current = t;
  }, [t]);

  const [{ state, start, ...access }] = useState(() =>
    createParentalAccess(() => requestPin(createCurrentPinRequest(translate.current))),
  );
  useEffect(start, [start]);
  const parentalControlState = useStore(state, (current) => current);

  return {
    ...access,
    parentalControlState,
    isParentalControlEnabled: parentalControlState.enabled,
    modal,
    isPromptOpen: isOpen,
  };
}
