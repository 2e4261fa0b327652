// @vitest-environment happy-dom
import { onAppEvent, sendAppEvent } from '@qelvo/shell';
import { fireEvent, press, render, screen, settle } from '@qelvo/shell/testing';
import type { ComponentProps } from 'react';
import { expect, onTestFinished, test, vi } from 'vitest';
import { CardList } from './CardList';
import type { CardKind, CardRecord } from './contracts';
import { resolveRowsBetween } from './geometry';

type Props = ComponentProps<typeof CardList<CardRecord>>;

const createRecords = (count: number) => Array.from({ length: count }, (_, row) => ({ id: `c${row}` }));
const getCard = (id: string) => screen.getByText(id);
const getFocusedId = () => document.activeElement?.getAttribute('data-id');
const requestFocus = () => sendAppEvent('qelvo:focus-browse-content');

/**
 * Without `first` the list has three cards, `c0` to `c2`. `change` adds to the props of the last
 * render and keeps the same `kind` and `events`, which `CardList` requires.
 */
function setUp(first: Partial<Props> = {}) {
  const drawn: string[] = [];
  const kind: CardKind<CardRecord> = {
    listClass: 'list',
    cardClass: 'card',
    selectedClass: 'selected',
    dragType: 'text/card',
    nearMargin: 0,
    endDistance: 500,
    reveal() {},
    // Adds an id at each drawing of a card's content, so `drawn` shows which cards were drawn and
    // in what order.
    Content({ record }) {
      drawn.push(record.id);
      return record.id;
    },
  };
  const events = {
    focus: vi.fn(),
    claimsActivation: vi.fn((_id: string) => false),
    activate: vi.fn(),
    menu: vi.fn(),
    pick: vi.fn(),
    drop: vi.fn(),
    leave: vi.fn(),
  };
  let props: Props = {
    kind,
    events,
    records: createRecords(3),
    selectedId: null,
    movingId: null,
    chosenIds: null,
    ...first,
  };
  const { rerender, unmount } = render(<CardList {...props} />);
  function change(changes: Partial<Props>) {
    props = { ...props, ...changes };
    rerender(<CardList {...props} />);
  }
  return { events, drawn, change, unmount };
}

test('the arrows walk the list, stop at its end, and leave it upwards and to the left', async () => {
  const { events } = setUp();
  const focusHeader = vi.fn();
  onTestFinished(onAppEvent('qelvo:focus-header', focusHeader));
  requestFocus();
  // The first two keys lead to `c2`, the last card. The next two find nothing after it and report
  // no focus, so the two steps up give `c1` and `c0`.
  await press('ArrowDown', 'ArrowRight', 'ArrowDown', 'ArrowDown', 'ArrowUp', 'ArrowUp');
  expect(events.focus.mock.calls.join(' ')).toBe('c0,0 c1,1 c2,2 c1,1 c0,0');
  expect(focusHeader).not.toHaveBeenCalled();
  await press('ArrowUp');
  expect(focusHeader).toHaveBeenCalledOnce();

  fireEvent.keyDown(getCard('c0'), { key: 'ArrowLeft', altKey: true });
  expect(events.leave).not.toHaveBeenCalled();
  await press('ArrowLeft');
  expect(events.leave).toHaveBeenCalledOnce();
});

const enter = { key: 'Enter' };

// The timer runs for 900 ms. At 899 the release comes first and cancels it. At 900 the menu opens,
// and the release that follows finds no pressed card, so it activates nothing.
test.each<[string, number, (kit: ReturnType<typeof setUp>) => unknown, string]>([
  ['a short press activates', 899, () => {}, 'activate'],
  ['a long press opens the menu', 900, () => {}, 'menu'],
  ['a press that the focus leaves does nothing', 900, () => getCard('c1').focus(), ''],
  ['a press whose list goes does nothing', 900, ({ unmount }) => unmount(), ''],
])('%s', (_name, heldMs, meanwhile, expected) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const kit = setUp();
  const card = getCard('c0');
  card.focus();
  fireEvent.keyDown(card, enter);
  vi.advanceTimersByTime(500);
  // A held key sends repeats. If this one started the timer again, it would end at 1400 ms, and
  // the release at 900 would count as a short press.
  fireEvent.keyDown(card, { ...enter, repeat: true });
  meanwhile(kit);
  vi.advanceTimersByTime(heldMs - 500);
  fireEvent.keyUp(card, enter);
  // A timer that outlived the release would open the menu in this time.
  vi.advanceTimersByTime(900);
  const told = (['activate', 'menu'] as const).flatMap((name) => kit.events[name].mock.calls.map(() => name));
  expect(told.join()).toBe(expected);
});

test('nothing is activated by a key that went down elsewhere, or by what an edit mode claims', async () => {
  const { events } = setUp();
  fireEvent.keyUp(getCard('c0'), enter);
  events.claimsActivation.mockReturnValue(true);
  getCard('c1').focus();
  await press('Enter');
  fireEvent.click(getCard('c2'));
  // Enter asks once, when it goes down, and not at its release. So `c0`, which got only a release,
  // isn't here.
  expect(events.claimsActivation.mock.calls).toEqual([['c1'], ['c2']]);
  expect(events.activate).not.toHaveBeenCalled();
});

test('the trigger and a right click open the menu', () => {
  const { events } = setUp();
  fireEvent.click(screen.getByText('•••', { selector: '[data-id="c1"] *' }));
  fireEvent.contextMenu(getCard('c2'));
  expect(events.activate).not.toHaveBeenCalled();
  expect(events.menu.mock.calls).toEqual([['c1'], ['c2']]);
});

// `c1` was in row 1. Once it is gone, row 1 holds `c2` in the second case, and in the third only
// row 0 is left.
test.each([
  ['the selected card, wherever it is now', ['c1', 'c0', 'c2'], 'c1'],
  ['the card that took its place when it is gone', ['c0', 'c2', 'c3'], 'c2'],
  ['the last card when that place is gone too', ['c0'], 'c0'],
])('a request for the focus gives it to %s', (_name, ids, focusedId) => {
  const { change } = setUp({ selectedId: 'c1', isHidden: true });
  requestFocus();
  expect(getFocusedId()).toBeNull();
  change({ isHidden: false, records: ids.map((id) => ({ id })) });
  requestFocus();
  expect(getFocusedId()).toBe(focusedId);
});

test('a drag picks and drops, and neither its click nor a foreign drop counts', async () => {
  const { events } = setUp();
  const dataTransfer = new DataTransfer();
  // This drop carries no `text/card` data, so the list ignores it, and `c1` is missing from the
  // drops below.
  fireEvent.drop(getCard('c1'), { dataTransfer });
  dataTransfer.setData('text/card', 'c0');
  fireEvent.dragStart(getCard('c0'), { dataTransfer });
  fireEvent(getCard('c2'), Object.assign(new Event('drop', { bubbles: true }), { dataTransfer }));
  fireEvent.dragEnd(getCard('c0'));
  // Comes before the timeout that lets clicks count again, so it is ignored. The click after
  // `settle` counts.
  fireEvent.click(getCard('c0'));
  expect(events.pick.mock.calls).toEqual([['c0'], [null]]);
  expect(events.drop.mock.calls).toEqual([['c2']]);
  await settle();
  fireEvent.click(getCard('c1'));
  expect(events.activate.mock.calls).toEqual([['c1']]);
});

test('in the batch mode cards are pressed or not, and have no trigger and no drag', () => {
  setUp({ chosenIds: new Set(['c1']) });
  const read = (name: string) => screen.getAllByRole('button').map((card) => card.getAttribute(name));
  expect(read('aria-pressed')).toEqual(['false', 'true', 'false']);
  expect(read('draggable')).toEqual(['false', 'false', 'false']);
});

// With one column a block holds 100 cards, so `c99` ends the first block and `c100` begins the
// second. The last block then grows from 50 to 52 cards, and the first 50 keep their record
// objects.
test('a new selection draws two cards again, and a longer list only its new ones', () => {
  const records = createRecords(252);
  const { drawn, change } = setUp({ records: records.slice(0, 250), selectedId: 'c99' });
  drawn.length = 0;
  change({ selectedId: 'c100' });
  change({ records });
  expect(drawn).toEqual(['c99', 'c100', 'c250', 'c251']);
});

// `c100` is in row 100, which begins the second block. Without `c0` it is in row 99, at the end of
// the first block, where React makes a new element that must get the focus again.
test('a card keeps the focus when it comes into another block', () => {
  const records = createRecords(101);
  const { change } = setUp({ records, selectedId: 'c100' });
  getCard('c100').focus();
  change({ records: records.slice(1) });
  expect(getFocusedId()).toBe('c100');
});

// `c1` was in row 1, where `c2` is now. A new `viewKey` makes that row meaningless, so the focus
// starts again at row 0.
test.each([
  ['the card that took its place', 'as before', 'c2'],
  ['the first card when the list was sorted or searched', 'anew', 'c0'],
])('when the focused card goes, the focus goes to %s', (_name, viewKey, focusedId) => {
  const { change } = setUp({ viewKey: 'as before', selectedId: 'c1' });
  getCard('c1').focus();
  change({ viewKey, records: [{ id: 'c0' }, { id: 'c2' }] });
  expect(getFocusedId()).toBe(focusedId);
});

test('the focus goes back to a moving card after each step', async () => {
  const { change } = setUp({ movingId: 'c0' });
  requestFocus();
  await press('ArrowDown');
  // Here the test does the work of the list's owner, which puts the moving card in the place of
  // `c1`.
  change({ records: [{ id: 'c1' }, { id: 'c0' }, { id: 'c2' }] });
  expect(getFocusedId()).toBe('c0');
});

test('a line of a grid that shows in part counts whole', () => {
  const geometry = { columnCount: 7, pitch: 300, top: 20 };
  // 620 is exactly where the third line begins: (620 - 20) / 300 = 2 lines, or 14 cards. A start
  // above the first line is raised to 0.
  expect(resolveRowsBetween(geometry, -180, 620)).toEqual({ start: 0, end: 14 });
  // One pixel of a line is enough: 319 still touches the first line, and 621 reaches the third, so
  // the end is 3 * 7 = 21.
  expect(resolveRowsBetween(geometry, 319, 621)).toEqual({ start: 0, end: 21 });
  expect(resolveRowsBetween(geometry, 320, 621)).toEqual({ start: 7, end: 21 });
});
