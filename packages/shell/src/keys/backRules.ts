import { isBackKeyEvent } from './keyMeanings';

/** In a text field Backspace deletes; everywhere else it goes back, as Escape does. */
export function shouldHandleShellBackKey(input: {
  readonly key: string;
  readonly keyCode: number;
  readonly isEditableTarget: boolean;
}) {
  const isBackspace = input.key === 'Backspace' || input.keyCode === 8;
  return !(input.isEditableTarget && isBackspace) && isBackKeyEvent(input.key, input.keyCode);
}

/** One Back that closes the full guide is often pressed twice; the second must not leave the page. */
export function shouldSuppressRapidBackAfterEpgClose(
  nowMs: number,
  lastEpgCloseAtMs: number,
  windowMs = 500,
) {
  const elapsed = nowMs - lastEpgCloseAtMs;
  return elapsed >= 0 && elapsed < windowMs;
}
