/*
 * The kit for tests of components, as `@qelvo/shell/testing`. Such a test begins with the line that asks for
 * happy-dom. What it has drawn goes when it ends.
 */
import { createTranslator } from '@qelvo/i18n';
import { act, cleanup, fireEvent, screen } from '@testing-library/react';
import { afterEach, beforeEach, vi } from 'vitest';

export { act, cleanup, fireEvent, render, renderHook, screen, waitFor, within } from '@testing-library/react';
export { userEvent as user } from '@testing-library/user-event';

/** The real English texts. */
export const t = createTranslator('en');

// This document has no layout, so everything in it counts as visible.
Element.prototype.checkVisibility ??= () => true;

beforeEach(() => void Object.assign(globalThis, { IS_REACT_ACT_ENVIRONMENT: true }));
afterEach(cleanup);

/** Lets the promises that are under way end, and draws what comes of them. */
export const settle = () =>
  act(async () => {
    if (vi.isFakeTimers()) await vi.advanceTimersByTimeAsync(0);
    else await new Promise((resolve) => setTimeout(resolve));
  });

/** Clicks the button of this name, in the topmost dialog where there are several. Fails when there is none. */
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
