// @vitest-environment happy-dom
import { onAppEvent } from '@qelvo/shell';
import { fireEvent, render, screen } from '@qelvo/shell/testing';
import { expect, onTestFinished, test } from 'vitest';
import { useHeaderFocus } from './useHeaderFocus';

function Screen({ isEmpty }: { isEmpty: boolean }) {
  useHeaderFocus(isEmpty);
  return ['first', 'second'].map((name) => (
    <button key={name} type="button">
      {name}
    </button>
  ));
}

test.each([
  ['gives it back', 'first', document.body],
  ['leaves it where the person has moved it', 'second', null],
])('the header has the focus while the list is empty, and then %s', (_name, moved, expected) => {
  onTestFinished(onAppEvent('qelvo:focus-header', () => screen.getByText('first').focus()));
  const { rerender } = render(<Screen isEmpty={false} />);
  fireEvent.keyDown(document.body, { key: 'Escape' });
  rerender(<Screen isEmpty />);
  expect(document.activeElement).toBe(screen.getByText('first'));
  screen.getByText(moved).focus();
  rerender(<Screen isEmpty={false} />);
  expect(document.activeElement).toBe(expected ?? screen.getByText(moved));
});
