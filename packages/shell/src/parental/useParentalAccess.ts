import type { Translator } from '@qelvo/i18n';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { useStore } from '../store';
import { createParentalAccess } from './accessGate';
import { createCurrentPinRequest, useParentalPinPrompt } from './useParentalPinPrompt';

/**
 * The parental lock for one screen. The screen must always render `modal`, and may open or play something
 * only if the matching `ensure` function returns true.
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
