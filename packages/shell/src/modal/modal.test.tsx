// @vitest-environment happy-dom

import { act } from 'react';
import { beforeEach, expect, it, onTestFinished, vi } from 'vitest';
import { isFocusLost } from '../focus/focusable';
import { render } from '../testing';
import { ActionDialog } from './ActionDialog';
import { watchKeyReleases } from './activationGate';
import { resolveModalDirectionalNavigation } from './directionalNavigation';

let page: ReturnType<typeof render>;
beforeEach(() => {
  page = render(null);
});

const key = (type: 'keydown' | 'keyup', name: string, init: KeyboardEventInit = {}) => {
  const event = new KeyboardEvent(type, { key: name, bubbles: true, cancelable: true, ...init });
  act(() => void (document.activeElement ?? document.body).dispatchEvent(event));
  return event;
};
const press = (name: string) => {
  key('keydown', name);
  key('keyup', name);
};

function show(names: readonly string[]) {
  const heard: string[] = [];
  const dialogs = names.map((name) => (
    <ActionDialog
      key={name}
      title={name}
      onCancel={() => heard.push(`cancel ${name}`)}
      actions={[
        { label: 'Delete', tone: 'danger', onActivate: () => heard.push(`delete ${name}`) },
        { label: 'Cancel', hasInitialFocus: true, onActivate: () => heard.push(`keep ${name}`) },
      ]}
    />
  ));
  page.rerender(dialogs);
  return heard;
}

it('does not act on the key press that opened it', () => {
  const heard = show(['menu']);
  key('keydown', 'Enter', { repeat: true });
  key('keyup', 'Enter');
  expect(heard).toEqual([]);
  press('Enter');
  expect(heard).toEqual(['keep menu']);
});

it.each([
  ['has been released', () => press('Enter'), ['keep pin']],
  ['is still down', () => key('keydown', 'Enter'), []],
])('takes the first Enter or not when the key that opened it %s', (_name, open, expected) => {
  onTestFinished(watchKeyReleases());
  press('ArrowDown');
  open();
  const heard = show(['pin']);
  key('keydown', 'Enter');
  expect(heard).toEqual(expected);
});

it('lets only the topmost dialog answer', () => {
  const heard = show(['menu', 'pin']);
  key('keyup', 'Enter');
  press('ArrowLeft');
  press('Enter');
  press('Escape');
  expect(heard).toEqual(['delete pin', 'cancel pin']);
});

it('keeps the focus inside, and gives it back when it closes', async () => {
  const opener = document.body.appendChild(document.createElement('button'));
  opener.focus();
  show(['menu']);
  act(() => opener.focus());
  expect(document.activeElement?.textContent).toBe('Cancel');
  // Another dialog replaces the menu.
  show(['question']);
  expect(document.activeElement?.textContent).toBe('Cancel');
  show([]);
  await vi.waitFor(() => expect(document.activeElement).toBe(opener));
});

it('leaves the focus on an action that becomes grey, and never moves it to one that is grey', () => {
  const heard: string[] = [];
  const showGrey = (...grey: readonly string[]) =>
    page.rerender(
      <ActionDialog
        title=""
        onCancel={vi.fn()}
        actions={['Restore', 'Rename', 'Cancel'].map((label) => ({
          label,
          isDisabled: grey.includes(label),
          onActivate: () => heard.push(label),
        }))}
      />,
    );
  const focused = () => !isFocusLost() && document.activeElement?.textContent;
  showGrey('Restore');
  expect(focused()).toBe('Rename');
  press('ArrowRight');
  expect(focused()).toBe('Cancel');
  showGrey('Restore', 'Cancel');
  expect(focused()).toBe('Cancel');
  press('Enter');
  expect(heard).toEqual([]);
  press('ArrowLeft');
  expect(focused()).toBe('Rename');
});

it('keeps its keys from the screen behind it, and leaves others alone', () => {
  const behind = vi.fn();
  document.body.addEventListener('keydown', behind);
  show(['menu']);
  for (const name of ['Enter', 'Escape', 'ArrowDown']) press(name);
  expect(behind).not.toHaveBeenCalled();
  press('a');
  expect(behind).toHaveBeenCalledOnce();
});

it('goes round the actions, at most once in 140 ms one way', () => {
  const move = (direction: 'next' | 'prev', currentIndex: number, nowMs: number) =>
    resolveModalDirectionalNavigation({
      direction,
      currentIndex,
      nowMs,
      focusableCount: 3,
      previousBounceState: { direction: 'next', atMs: 1000 },
    }).nextFocusIndex;
  expect([
    move('next', 2, 1141),
    move('next', 0, 1140),
    move('prev', 0, 1050),
    move('next', -1, 2000),
  ]).toEqual([0, 0, 2, 0]);
});
