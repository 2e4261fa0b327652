// @vitest-environment happy-dom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { drawInTests } from '../testing/drawInTests';
import { TrailerOverlayRoute } from './TrailerOverlayRoute';

const draw = drawInTests();

it('is left with Back, also when there is nothing to show', () => {
  const onClose = vi.fn();
  const behind = vi.fn();
  document.body.addEventListener('keydown', behind);
  draw(
    <TrailerOverlayRoute
      hash="#/movies/P/A/trailer/no-id"
      apiBaseUrl=""
      t={(key) => key}
      onClose={onClose}
    />,
  );
  for (const key of ['Enter', 'Escape']) {
    expect(onClose).not.toHaveBeenCalled();
    act(() => void document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));
  }
  expect(onClose).toHaveBeenCalledOnce();
  expect(behind).not.toHaveBeenCalled();
});
