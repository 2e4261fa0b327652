import { act, screen } from '@qelvo/shell/testing';
import { vi } from 'vitest';

export const listDialogActions = () => screen.queryAllByRole('button').map((button) => button.textContent);

export const passTime = (ms: number) => act(() => vi.advanceTimersByTimeAsync(ms));
