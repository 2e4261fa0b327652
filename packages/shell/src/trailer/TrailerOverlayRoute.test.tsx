// @vitest-environment happy-dom

import { expect, it, vi } from 'vitest';
import { act, render, t } from '../testing';
import { TrailerOverlayRoute } from './TrailerOverlayRoute';

it('is left with Back, also when there is nothing to show', () => {
  const onClose = vi.fn();
  const behind = vi.fn();
  document.body.addEventListener('keydown', behind);
  render(<TrailerOverlayRoute hash="#/movies/P/A/trailer/no-id" apiBaseUrl="" t={t} onClose={onClose} />);
  for (const key of ['Enter', 'Escape']) {
    expect(onClose).not.toHaveBeenCalled();
    act(() => void document.body.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));
  }
  expect(onClose).toHaveBeenCalledOnce();
  expect(behind).not.toHaveBeenCalled();
});
