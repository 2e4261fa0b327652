import { type RefObject, useLayoutEffect } from 'react';

const openModals: RefObject<HTMLElement | null>[] = [];

/** A dialog can open above another one; then only the one on top answers keys. */
export const isTopmostModal = (container: RefObject<HTMLElement | null>) => openModals.at(-1) === container;

/** Counts the dialog among the open ones for as long as it is shown. */
export function useOpenModal(container: RefObject<HTMLElement | null>) {
  useLayoutEffect(() => {
    openModals.push(container);
    return () => {
      openModals.splice(openModals.lastIndexOf(container), 1);
    };
  }, [container]);
}
