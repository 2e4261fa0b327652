import type { RefObject } from 'react';
import { sendAppEvent } from '../events';
import { isFocusLost } from '../focus/focusable';

type Container = RefObject<HTMLElement | null>;

const openModals: Container[] = [];

/**
 * While one dialog replaces another, this is the element that had the focus before the first one opened.
 * Otherwise null.
 */
let returnTarget: Element | null = null;

/** A dialog can open above another one; then only the one on top answers keys. */
export const isTopmostModal = (container: Container) => openModals.at(-1) === container;

/** Adds the dialog to `openModals`. The returned function removes it and gives the focus back. */
export function openModal(container: Container): () => void {
  const opener = (isFocusLost() && returnTarget) || document.activeElement;
  openModals.push(container);
  return () => {
    openModals.splice(openModals.lastIndexOf(container), 1);
    returnTarget = opener;
    requestAnimationFrame(() => {
      returnTarget = null;
      if (isFocusLost()) returnFocus(opener);
    });
  };
}

/** Focuses the element that opened the dialog. If that element is gone, the screen takes the focus. */
function returnFocus(opener: Element | null) {
  if (opener instanceof HTMLElement && opener.isConnected) opener.focus({ preventScroll: true });
  else if (opener) sendAppEvent('qelvo:focus-browse-content');
}
