import type { RefObject } from 'react';
import { sendAppEvent } from '../events';

type Container = RefObject<HTMLElement | null>;

const openModals: Container[] = [];

/** Where the dialog that has just closed was opened. The next one may replace it in the same moment. */
let returnTarget: Element | null = null;

/** A dialog can open above another one; then only the one on top answers keys. */
export const isTopmostModal = (container: Container) => openModals.at(-1) === container;

const isFocusLost = () => !document.activeElement || document.activeElement === document.body;

/** Counts the dialog among the open ones until the returned function is called. */
export function openModal(container: Container): () => void {
  const opener = isFocusLost() ? returnTarget : document.activeElement;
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

/** Back to where the dialog was opened; when that is gone, the page in view takes the focus. */
function returnFocus(opener: Element | null) {
  if (opener instanceof HTMLElement && opener.isConnected) opener.focus({ preventScroll: true });
  else if (opener) sendAppEvent('qelvo:focus-browse-content');
}
