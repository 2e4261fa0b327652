/*
 * Checks the rules for Back, for keys that act like a click and for desktop shortcuts, using plain
 * values without a page.
 */
import { expect, it } from 'vitest';
import { shouldHandleShellBackKey, shouldSuppressRapidBackAfterEpgClose } from './backRules';
import { isTvActivationKey } from './keyMeanings';
import { resolveDesktopShortcut } from './shortcuts';

// In a text field only Backspace is left to the field. Escape and code 461 still go back.
it.each([
  ['Escape', 0, true, true],
  ['Backspace', 8, true, false],
  ['Backspace', 8, false, true],
  ['', 461, true, true],
  ['Enter', 13, false, false],
])('"%s" (%i), in a text field: %s, goes back: %s', (key, keyCode, isEditableTarget, goesBack) => {
  expect(shouldHandleShellBackKey({ key, keyCode, isEditableTarget })).toBe(goesBack);
});

it('absorbs a second Back only right after the guide has closed', () => {
  const closedAt = 10_000;
  // The window includes its start but not its end, and a time before the closing doesn't count.
  const absorbed = [closedAt - 1, closedAt, closedAt + 499, closedAt + 500].map((now) =>
    shouldSuppressRapidBackAfterEpgClose(now, closedAt),
  );
  expect(absorbed).toEqual([false, true, true, false]);
});

it('takes the keys of remotes for a click, also where only their number is known', () => {
  // Each entry is recognised by a different field.
  const keys = [{ key: ' ' }, { code: 'NumpadEnter' }, { key: '', keyCode: 29443 }, { which: 23 }];
  expect(keys.every(isTvActivationKey)).toBe(true);
  expect(isTvActivationKey({ key: 'a', keyCode: 65, which: 13 })).toBe(false);
});

/**
 * Each row adds only the modifiers it needs. The letter "f" means search only on a browse screen.
 */
const none = { metaKey: false, ctrlKey: false, altKey: false, isBrowseRoute: false };
it.each([
  [{ key: 'K', ctrlKey: true }, 'global-search'],
  [{ key: 'f', metaKey: true, isBrowseRoute: true }, 'route-search'],
  [{ key: 'f', metaKey: true }, null],
  [{ key: 'ArrowLeft', altKey: true }, 'back'],
  [{ key: '[', ctrlKey: true }, null],
])('%o means %s', (input, shortcut) => {
  expect(resolveDesktopShortcut({ ...none, ...input })).toBe(shortcut);
});
