import { shellClass } from '../contracts';
import type { Direction } from '../focus/geometry';

/** The fields that identify a key. Browsers name keys, but a television's remote only gives numbers. */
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

const activationKeys = ['Enter', 'OK', 'Accept', 'Select', ' ', 'Spacebar'];
const activationCodes = ['Enter', 'NumpadEnter'];
const activationKeyCodes = [13, 23, 29443];

/** Returns true for the keys that act like a click, such as Enter and Space. */
export function isTvActivationKey({ key, code, keyCode, which }: KeyInput) {
  if (activationKeys.includes(key ?? '') || activationCodes.includes(code ?? '')) return true;
  return activationKeyCodes.includes(typeof keyCode === 'number' ? keyCode : (which ?? 0));
}

export const isActivationEvent = (event: KeyInput) => isTvActivationKey(toActivationKeyOptions(event));

/** The codes of Backspace, Escape and the Back keys of two kinds of television remotes. */
export const shellBackKeyCodes: readonly number[] = [8, 27, 461, 10009];

export const isBackKeyEvent = (key: string, keyCode: number) =>
  key === 'Escape' || key === 'Backspace' || shellBackKeyCodes.includes(keyCode);

export const isExitKey = (key: string, keyCode: number) =>
  keyCode === 10182 || key === 'Exit' || key === 'TVExit' || key === 'XF86Exit';

const arrowKeys: Readonly<Record<string, Direction>> = {
  ArrowLeft: 'left',
  ArrowRight: 'right',
  ArrowUp: 'up',
  ArrowDown: 'down',
};
const arrowKeyCodes: Readonly<Record<number, Direction>> = { 37: 'left', 38: 'up', 39: 'right', 40: 'down' };

export const resolveDirectionFromKeyboard = ({ key, keyCode }: Pick<KeyboardEvent, 'key' | 'keyCode'>) =>
  arrowKeys[key] ?? arrowKeyCodes[keyCode] ?? null;

/** Returns whether an arrow key leads to the next or the previous control, or null for other keys. */
export function resolveArrowDirection(key: string, keyCode: number): 'next' | 'prev' | null {
  const arrow = resolveDirectionFromKeyboard({ key, keyCode });
  return arrow && (arrow === 'right' || arrow === 'down' ? 'next' : 'prev');
}

export function consumeModalKeyboardEvent(
  event: Pick<Event, 'preventDefault' | 'stopPropagation'> & { stopImmediatePropagation?(): void },
  includeImmediatePropagation = false,
) {
  event.preventDefault();
  event.stopPropagation();
  if (includeImmediatePropagation) event.stopImmediatePropagation?.();
}

export const isEditableElement = (
  target: EventTarget | null,
): target is HTMLInputElement | HTMLTextAreaElement =>
  target instanceof HTMLInputElement || target instanceof HTMLTextAreaElement;

/** Returns true while a dialog is open. Only the dialog may then react to keys. */
export const hasActionModalOverlayOpen = () =>
  globalThis.document?.querySelector(`.${shellClass.modalOverlay}, .${shellClass.providerOverlay}`) != null;
