// @vitest-environment happy-dom
import { expect, it } from 'vitest';
import type { Browse } from '../createBrowse';
import { startGuide } from './testing/startGuide';

const readRow = ({ guide }: Browse, id: string) => guide.state.get().guidesByItemId.get(id)?.current?.title;

// a2 is locked, so a5 gets the fourth place. a6 leaves the view while it still waits and is never
// asked for, but a1 was already under way and its answer is shown although its row has left.
it('asks for the rows in view four at a time, but not for a locked one or one that has left', async () => {
  const { browse, asked, answer, settle } = await startGuide(12, 'a2');
  browse.intents.setVisible(['a1', 'a2', 'a3', 'a4', 'a5', 'a6', 'a7']);
  await settle();
  expect(asked).toEqual(['a1', 'a3', 'a4', 'a5']);
  browse.intents.setVisible(['a7', 'a8']);
  await settle();
  await answer('a1', 'a3', 'a4');
  expect(asked.slice(4)).toEqual(['a7', 'a8']);
  expect(readRow(browse, 'a1')).toBe('a1 at 10');
});

// The focus must rest for 320 ms. a2 and a3 get only 300 each, while a4 gets 300 and then 20 more.
it('asks only for the channel on which the focus rests, and again when its programme is over', async () => {
  const { browse, asked, answer, wait } = await startGuide(5);
  const visit = async (id: string, ms: number) => {
    browse.flow.handleItemFocus(id, 0);
    await wait(ms);
  };
  for (const id of ['a2', 'a3', 'a4']) await visit(id, 300);
  await wait(20);
  await answer('a4');
  await visit('a1', 10);
  expect(readRow(browse, 'a1')).toBeUndefined();
  // The answer for a4 is still valid when this visit begins, so nothing is asked. It runs out
  // during the 30 minutes, but only the next visit finds that out.
  await visit('a4', 30 * 60_000);
  expect(asked).toEqual(['a4']);
  await visit('a1', 10);
  await visit('a4', 320);
  expect(asked).toEqual(['a4', 'a4']);
});

it('moves the rows in view on to their next programme, and fills them again after a reload', async () => {
  const { browse, answer, wait, settle } = await startGuide(3);
  browse.intents.setVisible(['a3']);
  await settle();
  await answer('a3');
  browse.playlists.reload();
  await settle();
  expect(readRow(browse, 'a3')).toBeUndefined();
  await answer('a3');
  expect(readRow(browse, 'a3')).toBe('a3 at 10');

  // No answer is given after this wait, so the new title must come from the entries that were
  // loaded before. The move of the focus is there to make the guide look at the clock again.
  await wait(31 * 60_000);
  browse.flow.handleItemFocus('a2', 1);
  await wait(200);
  expect(readRow(browse, 'a3')).toBe('a3 at 11');
});

it('shows what is on in the rows in view when the player closes, and asks only once for that', async () => {
  const { browse, asked, answer, wait, settle, setInput } = await startGuide(3);
  browse.intents.setVisible(['a2', 'a3']);
  await settle();
  await answer('a2', 'a3');
  setInput({ activePlaybackReferenceId: 'a1' });
  // After two hours neither of the loaded programmes is on air. The hover would normally renew the
  // rows, but not while something plays.
  await wait(2 * 60 * 60_000);
  asked.length = 0;
  browse.intents.handleDesktopItemHoverChange('a2');
  await settle();
  expect(asked).toEqual([]);
  setInput({ activePlaybackReferenceId: null });
  await settle();
  expect(asked).toEqual(['a2', 'a3']);
  await answer('a2', 'a3');
  expect(readRow(browse, 'a2')).toBe('a2 at 12');
  // The rows were renewed within this same minute, so another change on the screen asks for
  // nothing.
  browse.intents.handleDesktopItemHoverChange('a3');
  await settle();
  expect(asked).toHaveLength(2);
});
