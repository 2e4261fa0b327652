/*
 * Tells what a key press means: a click, Back, Exit or a step to the next or previous control. A
 * key counts as soon as one of its names or its number matches, so remotes that send only numbers
 * work too. The other helpers stop an event or look at the page, and nothing is remembered between
 * calls.
 */
import { shellClass } from '../contracts';

/** The fields that tell a key: browsers name keys, the remotes of television sets only number them. */
export interface KeyInput {
  readonly key?: string;
  readonly code?: string;
  readonly keyCode?: number;
  readonly which?: number;
}

export const toActivationKeyOptions = ({ key, code, keyCode, which }: KeyInput) => ({
  key,
  code,
  keyCode: typeof keyCode === 'number' ? keyCode : 0,
  which: typeof which === 'number' ? which : 0,
});

export const getKeyCode = ({ keyCode }: KeyInput) => (typeof keyCode === 'number' ? keyCode : 0);

/**
 * Space appears twice, because older browsers call it "Spacebar".
 */
const activationKeys = ['Enter', 'OK', 'Accept', 'Select', ' ', 'Spacebar'];
const activationCodes = ['Enter', 'NumpadEnter'];
const activationKeyCodes = [13, 23, 29443];

/** The keys that act like a click. */
export function isTvActivationKey({ key, code, keyCode, which }: KeyInput) {
  if (activationKeys.includes(key ?? '') || activationCodes.includes(code ?? '')) return true;
  // The field which counts only if keyCode is not a number: { which: 23 } is a click, but {
  // keyCode: 65, which: 13 } is not.
  return activationKeyCodes.includes(typeof keyCode === 'number' ? keyCode : (which ?? 0));
}

export const isActivationEvent = (event: KeyInput) => isTvActivationKey(toActivationKeyOptions(event));

/** Backspace, Escape and the back keys of two families of remotes. */
export const shellBackKeyCodes: readonly number[] = [8, 27, 461, 10009];

/**
 * Backspace counts even in a text field, so callers must check for that themselves.
 */
export const isBackKeyEvent = (key: string, keyCode: number) =>
  key === 'Escape' || key === 'Backspace' || shellBackKeyCodes.includes(keyCode);

export const isExitKey = (key: string, keyCode: number) =>
  keyCode === 10182 || key === 'Exit' || key === 'TVExit' || key === 'XF86Exit';

export function resolveArrowDirection(key: string, keyCode: number): 'next' | 'prev' | null {
  if (key === 'ArrowRight' || key === 'ArrowDown' || keyCode === 39 || keyCode === 40) return 'next';
  return key === 'ArrowLeft' || key === 'ArrowUp' || keyCode === 37 || keyCode === 38 ? 'prev' : null;
}

export function consumeEvent(
  event: Pick<Event, 'preventDefault' | 'stopPropagation'> & { stopImmediatePropagation?(): void },
  includeImmediatePropagation = false,
) {
  event.preventDefault();
  event.stopPropagation();
  // This also keeps later listeners on the same element from running.
  if (includeImmediatePropagation) event.stopImmediatePropagation?.();
}

/**
 * Returns false for null and for elements that are editable only through contenteditable.
 */
export const isEditableElement = (target: EventTarget | null) =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;

/** While a dialog is open it alone answers keys. */
export const hasActionModalOverlayOpen = () =>
  globalThis.document?.querySelector(`.${shellClass.modalOverlay}, .${shellClass.providerOverlay}`) != null;
