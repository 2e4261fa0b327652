import { onAppEvent } from '@qelvo/shell';
import { act, screen } from '@qelvo/shell/testing';
import { onTestFinished, vi } from 'vitest';

/** Returns a list to which every toast of the test is added. */
export function listenToToasts() {
  const messages: (string | undefined)[] = [];
  onTestFinished(onAppEvent('qelvo:toast', (toast) => messages.push(toast?.message)));
  return messages;
}

export const listDialogActions = () => screen.queryAllByRole('button').map((button) => button.textContent);

export const passTime = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
