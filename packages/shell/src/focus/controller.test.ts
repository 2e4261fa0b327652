import { fileURLToPath } from 'node:url';
import { expect, it } from 'vitest';
import { runInWebView } from '../../../../scripts/webView.mjs';

// The arrow keys use the elements' positions, so this test needs a page with a real layout.
const module = fileURLToPath(new URL('../testing/controller.page.ts', import.meta.url));

const walks = {
  'begins at the page in view': ['Down Up', 'live history'],
  'goes round the page and its header': ['#a1 Right Left Down Down Up Up Up', 'a1 a2 a1 b1 field b1 a1 edit'],
  'goes from the header to nothing that has scrolled away': ['#edit Up', 'edit edit'],
  'leaves the page to the left, for the sidebar': ['#b1 Left Left', 'b1 live live'],
  'leaves the caret to a field': ['#field Left Up', 'field field b1'],
  'finds the header again where it was left': ['#plus #a1 header', 'plus a1 plus'],
  'stays in an open dialog': ['#a1 +dialog Down Right Right Up', 'a1 a1 yes no no no'],
  'leaves lists to their screen, but nothing around them': [
    'pause #a1 Right #live Up #edit Right',
    'nothing a1 a1 live history edit plus',
  ],
};

it('moves focus with the arrow keys', { timeout: 120_000 }, async () => {
  const names = Object.keys(walks);
  const answers = (await runInWebView(
    module,
    Object.values(walks).map(([steps]) => steps),
  )) as string[];
  expect(Object.fromEntries(names.map((name, index) => [name, answers[index]]))).toEqual(
    Object.fromEntries(Object.entries(walks).map(([name, [, focused]]) => [name, focused])),
  );
});
