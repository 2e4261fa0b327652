/*
 * Helpers for tests of components, imported from `@qelvo/shell/testing`. The test file has to begin with
 * `// @vitest-environment happy-dom`. What a test has drawn is removed when the test ends.
 */
import { createTranslator } from '@qelvo/i18n';
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, beforeEach, vi } from 'vitest';

export { act, cleanup, fireEvent, render, renderHook, screen, waitFor, within } from '@testing-library/react';
export { userEvent as user } from '@testing-library/user-event';

export const t = createTranslator('en');

// happy-dom has no layout, so every element counts as visible.
Element.prototype.checkVisibility ??= () => true;

beforeEach(() => void Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true }));
afterEach(cleanup);

/** Waits until pending promises have settled and React has rendered the result. */
export const settle = () =>
  act(async () => {
    if (vi.isFakeTimers()) await vi.advanceTimersByTimeAsync(0);
    else await new Promise((resolve) => setTimeout(resolve));
  });

/** Clicks the button with this name. If there are several, clicks the one in the topmost dialog. */
export async function clickButton(name: string | RegExp) {
  fireEvent.click(screen.getAllByRole('button', { name }).reduce((_, later) => later));
  await settle();
}

/** Presses and releases keys on whatever has the focus. Unlike `user.keyboard`, it works with fake timers. */
export async function press(...keys: readonly string[]) {
  for (const key of keys) {
    fireEvent.keyDown(document.activeElement ?? document.body, { key });
    fireEvent.keyUp(document.activeElement ?? document.body, { key });
    await settle();
  }
}
