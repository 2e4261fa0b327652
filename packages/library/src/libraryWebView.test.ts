/*
 * Runs the library in a real browser: once through the whole contract, and once through a write
 * that is cut off by killing the process.
 */
import { afterEach, expect, it } from 'vitest';
import { createTestBrowser } from './testing/browser';
import { libraryContract } from './testing/libraryContract';

// A busy machine needs a long time to start a browser.
const timeout = 120_000;

let browser: Awaited<ReturnType<typeof createTestBrowser>> | undefined;
afterEach(() => browser?.close(), timeout);

it('keeps the contract in the real web view', { timeout }, async () => {
  browser = await createTestBrowser('contract');
  const { run } = await browser.start();
  expect(await run()).toEqual(
    libraryContract.map(({ expected }) => ({ layout: 'object-database', answer: expected })),
  );
});

it('is as it was when the app is killed in the middle of a large write', { timeout }, async () => {
  browser = await createTestBrowser('interruptedWrite');
  const killed = await browser.start();
  // Listens before the write starts, or the message could be missed.
  const message = killed.page.waitForEvent('console');
  // The kill makes this call fail. Catching it here avoids an unhandled rejection, and the text
  // proves that the write hadn't finished.
  const write = killed.run('replace').catch(() => 'cut off');
  expect((await message).text()).toBe('under way');
  await killed.kill();
  expect(await write).toBe('cut off');

  // Starts again from the same browser object, to count what the killed run left.
  const { run } = await browser.start();
  expect(await run('count')).toEqual({ before: 300, all: 300, found: [300, 0] });
});
