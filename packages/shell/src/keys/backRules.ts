import { isBackKeyEvent } from './keyMeanings';

/** Returns true if the key means Back. Escape and Backspace do, but in a text field Backspace deletes. */
export function shouldHandleShellBackKey(input: {
  readonly key: string;
  readonly keyCode: number;
  readonly isEditableTarget: boolean;
}) {
  const isBackspace = input.key === 'Backspace' || input.keyCode === 8;
  return !(input.isEditableTarget && isBackspace) && isBackKeyEvent(input.key, input.keyCode);
}

/**
 * People often press Back twice to close the full programme guide. The second press must not leave the
 * screen.
 */
export function shouldSuppressRapidBackAfterEpgClose(
  nowMs: number,
  lastEpgCloseAtMs: number,
  windowMs = 500,
) {
  const elapsed = nowMs - lastEpgCloseAtMs;
  return elapsed >= 0 && elapsed < windowMs;
}
