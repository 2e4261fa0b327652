// @vitest-environment happy-dom
import type { Provider } from '@qelvo/library';
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import { DeleteConfirmation } from './DeleteConfirmation';

beforeEach(() => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  // This document has no layout, so everything in it counts as visible.
  HTMLElement.prototype.checkVisibility ??= () => true;
});
afterEach(() => void vi.unstubAllGlobals());

it('is not answered by the key that is still held from opening it', () => {
  const heard: string[] = [];
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  act(() =>
    root.render(
      <DeleteConfirmation
        provider={{ name: 'Northlight' } as Provider}
        t={(key) => key}
        onConfirm={() => heard.push('delete')}
        onClose={() => heard.push('close')}
      />,
    ),
  );
  const press = (key: string, repeat = false) =>
    act(() => {
      const event = new KeyboardEvent('keydown', { key, repeat, bubbles: true, cancelable: true });
      document.activeElement?.dispatchEvent(event);
    });
  press('Enter', true);
  expect(heard).toEqual([]);
  press('Enter');
  press('ArrowRight');
  press('Enter');
  press('Backspace');
  expect(heard).toEqual(['delete', 'close', 'close']);
  act(() => root.unmount());
});
