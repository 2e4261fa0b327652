// @vitest-environment happy-dom

import { expect, it, vi } from 'vitest';
import { render, screen, t, user } from '../testing';
import { TrailerOverlayRoute } from './TrailerOverlayRoute';

function showTrailer(trailerId: string) {
  const onClose = vi.fn();
  const onPageButton = vi.fn();
  render(<input type="button" onClick={onPageButton} />);
  screen.getByRole('button').focus();
  const hash = `#/movies/P/A/trailer/${trailerId}`;
  render(<TrailerOverlayRoute hash={hash} apiBaseUrl="" t={t} onClose={onClose} />);
  return { onClose, onPageButton };
}

it.each([
  ['a trailer keeps them from the page', 'abcdefghijk', 0],
  ['an unusable id leaves them to the page', 'no-id', 2],
])('closes on Back, and not on Enter or Space: %s', async (_, trailerId, clicks) => {
  const { onClose, onPageButton } = showTrailer(trailerId);
  await user.keyboard('{Enter} ');
  expect(onClose).not.toHaveBeenCalled();
  expect(onPageButton).toHaveBeenCalledTimes(clicks);
  await user.keyboard('{Escape}');
  expect(onClose).toHaveBeenCalledOnce();
});
