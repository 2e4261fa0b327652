// @vitest-environment happy-dom

import { expect, it } from 'vitest';
import { act, press, render } from '../testing';
import { useParentalPinPrompt } from './useParentalPinPrompt';

let prompt: ReturnType<typeof useParentalPinPrompt>;
function Screen() {
  prompt = useParentalPinPrompt();
  return prompt.modal;
}

/** Opens the keypad. `answer` resolves with the PIN that was entered. */
async function ask() {
  const { unmount } = render(<Screen />);
  let answer: Promise<string | null> = Promise.resolve(null);
  await act(async () => {
    answer = prompt.requestPin({ title: 'PIN', message: '' });
  });
  return { answer: () => answer, unmount };
}

it('takes typed digits, and Enter when there are four', async () => {
  const { answer } = await ask();
  await press('1', '2', '3', '4', '5', 'Enter');
  expect(await answer()).toBe('1234');
  expect(prompt.isOpen).toBe(false);
});

it('does not enter a digit with the press that opened it', async () => {
  const { answer } = await ask();
  await press('Enter');
  await press('7', '8', '9', 'Enter');
  // The first Enter was ignored, and the second one pressed the focused "1".
  expect(document.querySelectorAll('.app-shell__parental-pin-dot--filled')).toHaveLength(4);
  await press('Escape');
  expect(await answer()).toBeNull();
});

it('moves in its grid: nearest column downwards, never round the edge, past a disabled OK', async () => {
  await ask();
  const walk = async (...arrows: string[]) => {
    await press(...arrows.map((arrow) => `Arrow${arrow}`));
    return document.activeElement?.textContent;
  };
  expect(await walk('Up', 'Left')).toBe('1');
  expect(await walk('Right', 'Right', 'Right')).toBe('3');
  expect(await walk('Down', 'Down', 'Down')).toBe('⌫');
  expect(await walk('Down', 'Right', 'Down')).toBe('Cancel');
  expect(await walk('Up')).toBe('C');
  expect(await walk('Left', 'Down')).toBe('Cancel');
});

it('answers for a screen that goes away, and refuses a second question', async () => {
  const { answer, unmount } = await ask();
  expect(await prompt.requestPin({ title: 'Another', message: '' })).toBeNull();
  unmount();
  expect(await answer()).toBeNull();
});
