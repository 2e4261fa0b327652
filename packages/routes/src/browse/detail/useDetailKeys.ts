import {
  consumeModalKeyboardEvent,
  hasActionModalOverlayOpen,
  isActivationEvent,
  resolveDirectionFromKeyboard,
  useLostFocus,
} from '@qelvo/shell';
import { type FocusEvent, type KeyboardEvent, type RefObject, useEffect, useRef } from 'react';
import { findNextControl, listBands } from './actionNavigation';

const isCovered = () => hasActionModalOverlayOpen() || document.querySelector('.app-playback') !== null;

/** Handles the keys of the detail page. The returned handlers belong on the page's element. */
export function useDetailKeys(pageRef: RefObject<HTMLElement | null>) {
  /** The arrow keys continue from this control, also after the focus has left the page. */
  const lastControl = useRef<HTMLElement | null>(null);

  useLostFocus(true, () => listBands(pageRef.current)[0]?.[0]?.focus({ preventScroll: true }));

  // Listens on the window in the capture phase, so that no arrow key reaches the list behind the page.
  useEffect(() => {
    function moveAmongControls(event: globalThis.KeyboardEvent) {
      const direction = resolveDirectionFromKeyboard(event);
      if (!direction || event.altKey || event.ctrlKey || event.metaKey || isCovered()) return;
      const bands = listBands(pageRef.current);
      const target = findNextControl(bands, lastControl.current, direction);
      if (!target) return;
      consumeModalKeyboardEvent(event, true);
      target.focus({ preventScroll: true });
      // The page's title is above these controls and can't get the focus, so the page scrolls to its top to
      // show it.
      if (bands[0]?.includes(target)) pageRef.current?.scrollTo({ top: 0 });
      target.scrollIntoView({ block: 'nearest' });
    }
    window.addEventListener('keydown', moveAmongControls, { capture: true });
    return () => window.removeEventListener('keydown', moveAmongControls, { capture: true });
  }, [pageRef]);

  return {
    onFocus({ target }: FocusEvent<HTMLElement>) {
      lastControl.current = target;
    },

    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      if (isCovered()) return;
      if (isActivationEvent(event) && event.target instanceof HTMLButtonElement) {
        consumeModalKeyboardEvent(event);
        if (!event.repeat) event.target.click();
      } else if (isActivationEvent(event) && event.target instanceof HTMLSelectElement) {
        // Not every system opens a `select` by itself when Enter or a remote control's OK key is pressed.
        consumeModalKeyboardEvent(event);
        if (!event.repeat) event.target.showPicker();
      }
    },
  };
}
