import {
  consumeModalKeyboardEvent,
  getKeyCode,
  hasActionModalOverlayOpen,
  isActivationEvent,
  isBackKeyEvent,
  listFocusable,
  resolveArrowDirection,
} from '@qelvo/shell';
import { type FocusEvent, type KeyboardEvent, type RefObject, useEffect, useRef } from 'react';
import { resolveVodDetailActionNavigationTarget } from './actionNavigation';

const isCovered = () => hasActionModalOverlayOpen() || document.querySelector('.app-playback') !== null;

/** The page's keys; what it returns goes on the page's element. */
export function useDetailKeys(pageRef: RefObject<HTMLElement | null>, onClose: () => void) {
  const lastActionId = useRef<string | null>(null);

  // Heard before everything else, wherever the focus is: no arrow may reach the list behind the page.
  useEffect(() => {
    function moveAmongActions(event: globalThis.KeyboardEvent) {
      const direction = resolveArrowDirection(event.key, getKeyCode(event));
      if (!direction || event.altKey || event.ctrlKey || event.metaKey || isCovered()) return;
      const buttons = listFocusable(pageRef.current, '[data-action-id]');
      const actionIds = buttons.map(({ dataset }) => dataset.actionId ?? '');
      const currentActionId = lastActionId.current;
      const target = resolveVodDetailActionNavigationTarget({ actionIds, direction, currentActionId });
      if (!target) return;
      buttons[actionIds.indexOf(target)]?.focus();
      consumeModalKeyboardEvent(event, true);
    }
    window.addEventListener('keydown', moveAmongActions, { capture: true });
    return () => window.removeEventListener('keydown', moveAmongActions, { capture: true });
  }, [pageRef]);

  return {
    onFocus({ target }: FocusEvent<HTMLElement>) {
      // From an episode the arrows lead to the first action; from anywhere else they go on from the last one.
      const isEpisode = target.matches('.app-shell__episode-card');
      lastActionId.current = isEpisode ? null : (target.dataset.actionId ?? lastActionId.current);
    },

    onKeyDown(event: KeyboardEvent<HTMLElement>) {
      if (isCovered()) return;
      if (isBackKeyEvent(event.key, getKeyCode(event))) {
        consumeModalKeyboardEvent(event);
        onClose();
      } else if (isActivationEvent(event) && event.target instanceof HTMLButtonElement) {
        consumeModalKeyboardEvent(event);
        if (!event.repeat) event.target.click();
      }
    },
  };
}
