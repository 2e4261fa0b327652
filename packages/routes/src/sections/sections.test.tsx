// @vitest-environment happy-dom
import { sendAppEvent } from '@qelvo/shell';
import { act, clickButton, fireEvent, render, screen, t } from '@qelvo/shell/testing';
import { useRef, useState } from 'react';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { Card, SectionKey } from './contracts';
import { LibrarySections } from './LibrarySections';
import { resolveDesktopSearchPreviewLimit, resolveSearchPreviewLimit } from './previewLimit';

/**
 * The ids are positions and repeat in each section, so the tests find a card by its name, such as
 * `m2`.
 */
const createCards = (letter: string, count: number) =>
  Array.from(
    { length: count },
    (_, index): Card => ({
      id: `${index}`,
      name: `${letter}${index}`,
      type: 'movie',
      iconUrl: '',
      open: async () => {},
    }),
  );

/**
 * Holds the expanded section as a real screen would. Six movies exceed the limit of four and get a
 * "Show More" tile, while four channels just fit. The empty series section has no row, so the
 * playlists and the movies are neighbours.
 */
function Page({ movieCount = 6 }) {
  const [expandedSection, onExpand] = useState<SectionKey | null>(null);
  const sections = {
    playlists: createCards('p', 2),
    series: [],
    movies: createCards('m', movieCount),
    liveChannels: createCards('l', 4),
  };
  const props = { t, sections, expandedSection, onExpand, resultsRef: useRef(null) };
  return <LibrarySections {...props} page="search" previewLimit={4} isLoading={false} emptyNote={null} />;
}

const focus = (name: string) => screen.getByRole('button', { name }).focus();
const readFocus = () => document.activeElement?.textContent;
const readTitles = () => screen.getAllByRole('heading').map((title) => title.textContent);
/** Presses an arrow key. Returns true when the page has handled it. */
const press = (arrow: string) =>
  !fireEvent.keyDown(document.activeElement ?? document, { key: `Arrow${arrow}` });
/**
 * Resolves to true when the page has answered the request by preventing its default.
 */
const goBack = () => act(async () => sendAppEvent('qelvo:content-back-request'));

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

test('a preview grows with the width', () => {
  expect([1599, 1600].map(resolveSearchPreviewLimit)).toEqual([4, 5]);
  // At 463 the division is 449 / 150, which gives two columns, one of them for the tile. At 464 it
  // is 450 / 150, so three columns leave two cards. Width 0 still gives one card.
  expect([0, 463, 464, 913, 914, 1920].map(resolveDesktopSearchPreviewLimit)).toEqual([1, 1, 2, 4, 5, 11]);
});

// Up and Down keep the position but stop at the other row's last card: `m2` leads to `p1`, as
// there are two playlists. Null means that the key isn't handled and the focus stays.
test.each([
  ['m2', 'Up', 'p1'],
  ['m2', 'Down', 'l2'],
  ['m3', 'Right', 'Show More'],
  ['Show More', 'Left', 'm3'],
  ['Show More', 'Down', 'l3'],
  ['Show More', 'Right', null],
  ['l3', 'Right', null],
  ['m0', 'Left', null],
  ['p0', 'Up', null],
])('from %s, %s leads to %s', (from, arrow, to) => {
  render(<Page />);
  focus(from);
  expect(press(arrow)).toBe(to !== null);
  expect(readFocus()).toBe(to ?? from);
});

test('a held arrow moves once in 140 ms, and another arrow at once', () => {
  render(<Page />);
  focus('m0');
  const pressAfter = (ms: number, arrow: string) => {
    vi.advanceTimersByTime(ms);
    return press(arrow) && readFocus();
  };
  // The presses come at 0, 100, 140 and 141 ms. Ignored presses don't restart the window, and
  // exactly 140 ms still counts as inside it.
  expect([0, 100, 40, 1].map((ms) => pressAfter(ms, 'Right'))).toEqual(['m1', 'm1', 'm1', 'm2']);
  expect(pressAfter(10, 'Left')).toBe('m1');
});

test('a section expands, and collapses at Back or when it has become empty', async () => {
  const { rerender } = render(<Page />);
  expect(await goBack()).toBe(false);
  await clickButton('Show More');
  expect([readTitles(), readFocus()]).toEqual([['Movies (6)'], 'm0']);
  focus('m5');
  expect(await goBack()).toBe(true);
  // Focusing `m5` doesn't press it, so the place remembered from "Show More", the first card, gets
  // the focus.
  expect([readTitles(), readFocus()]).toEqual([['Playlists', 'Movies', 'Live TV'], 'm0']);

  await clickButton('Show More');
  rerender(<Page movieCount={0} />);
  expect(readTitles()).toEqual(['Playlists', 'Live TV']);
});
