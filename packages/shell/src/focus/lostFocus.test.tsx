// @vitest-environment happy-dom
import { expect, test } from 'vitest';
import { fireEvent, render, screen } from '../testing';
import { useLostFocus } from './lostFocus';

function View({ isReady, before }: { isReady: boolean; before: 'shown' | 'hidden' | 'gone' }) {
  useLostFocus(isReady, () => screen.getByText('next').focus());
  return (
    <>
      <div style={{ display: before === 'hidden' ? 'none' : 'block' }}>
        {before !== 'gone' && <button type="button">before</button>}
      </div>
      <button type="button">next</button>
    </>
  );
}

// A removed button no longer has the focus, and a hidden one fails `canTakeFocus`, so both count
// as lost.
test.each([
  ['keyDown', 'gone', true],
  ['keyDown', 'hidden', true],
  ['keyDown', 'shown', false],
  ['pointerDown', 'gone', false],
] as const)(
  'after a %s, with the focused element %s, a new view takes the focus: %s',
  (input, before, takes) => {
    // Starts not ready, because the hook's effect runs again only when `isReady` changes.
    const { rerender } = render(<View isReady={false} before="shown" />);
    screen.getByText('before').focus();
    // Sets the hook's record of the last input. It belongs to the module and outlasts a test, so
    // each case fires its own.
    fireEvent[input](screen.getByText('before'));
    rerender(<View isReady before={before} />);
    expect(document.activeElement === screen.getByText('next')).toBe(takes);
  },
);
