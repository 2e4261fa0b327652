import path from 'node:path';
import { pathToFileURL } from 'node:url';
import type { CDPSession, Page } from 'playwright-core';

// Benchmarks are bundled, but `drive.mjs` can't be part of a bundle. So it is imported only at run time.
export const { openApp }: typeof import('../../scripts/drive.mjs') = await import(
  pathToFileURL(path.resolve('scripts/drive.mjs')).href
);

export const median = (values: readonly number[]) =>
  values.toSorted((a, b) => a - b)[values.length >> 1] ?? 0;

export const compare = (anchor: number, subject: number) =>
  `${anchor.toFixed(1)} ms and ${subject.toFixed(1)} ms, ${(subject / anchor).toFixed(2)} times`;

/** Returns the median time from the press of a key to the end of the frame that shows its effect. */
export async function measureKeys(page: Page, keys: readonly string[], pauseMs: number) {
  const times = await page.evaluateHandle(() => {
    const times: number[] = [];
    const afterFrame = ({ timeStamp }: Event) =>
      requestAnimationFrame(() => setTimeout(() => times.push(performance.now() - timeStamp)));
    window.addEventListener('keydown', afterFrame, { capture: true });
    return times;
  });
  for (const [index, key] of keys.entries()) {
    await page.keyboard.press(key);
    await page.waitForFunction(([times, index]) => times.length > index, [times, index] as const);
    // The pauses differ, because real keys come at any moment of a frame.
    await page.waitForTimeout(pauseMs + (index % 17));
  }
  return median(await times.jsonValue());
}

/** From now on, collects the durations of all tasks of the page that are longer than 50 ms. */
export const watchLongTasks = (page: Page) =>
  page.evaluateHandle(() => {
    const durations: number[] = [];
    new PerformanceObserver((found) =>
      durations.push(...found.getEntries().map((task) => task.duration)),
    ).observe({
      type: 'longtask',
    });
    return durations;
  });

interface DrivenPage {
  readonly _connection: {
    toImpl(page: Page): { delegate: { _mainFrameSession: { _client: Pick<CDPSession, 'send'> } } };
  };
}

/**
 * Playwright makes the page keep and decode every HTTP response, which takes nearly a second for a long
 * M3U list. Only Playwright's own session can turn this off, and there is no public function for it.
 */
export const stopRecordingAnswers = (page: Page) =>
  (page as unknown as DrivenPage)._connection
    .toImpl(page)
    .delegate._mainFrameSession._client.send('Network.disable');
