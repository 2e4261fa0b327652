// @vitest-environment happy-dom
import { act, fireEvent, screen } from '@qelvo/shell/testing';
import { expect, it } from 'vitest';
import { GuideSectionView } from './GuideSectionView';
import { startGuide } from './testing/startGuide';

/**
 * The titles of the cards only. The timeline's rows put their titles in `strong`, so they aren't
 * counted here.
 */
const listCards = () => screen.getAllByRole('heading', { level: 3 }).map((title) => title.textContent);

it('shows now and next, and expanded the programme chosen in the timeline', async () => {
  const { browse, draw, wait, answer, settle } = await startGuide(1);
  draw(<GuideSectionView />);
  await wait(320);
  screen.getByText('Loading guide…');
  await answer('a1');
  expect(listCards()).toEqual(['a1 at 10', 'a1 at 11']);

  act(() => browse.place.update({ isGuideExpanded: true }));
  await settle();
  // The expanded section reads the timeline's own state, which needs a second answer for the same
  // channel.
  await answer('a1');
  expect(listCards()).toEqual(['a1 at 10']);
  fireEvent.click(screen.getByText('a1 at 9'));
  // The click replaces the card, as the timeline shows one card for the selected programme.
  expect(listCards()).toEqual(['a1 at 9']);
  screen.getByText('Catch-Up available');
});
