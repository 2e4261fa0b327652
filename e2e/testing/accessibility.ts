import axe from 'axe-core';
import type { Page } from 'playwright-core';

/**
 * Returns what axe-core finds wrong with the page: one line for each broken rule, with the first element that
 * breaks it.
 */
export async function findViolations(page: Page) {
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source);
  return page.evaluate(async () => {
    // Waits for the animations, because a text that is still fading in has too little contrast.
    const ending = document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations === 1);
    await Promise.allSettled(ending.map(({ finished }) => finished));

    const checker: typeof axe = Reflect.get(window, 'axe');
    // The only `iframe` isn't checked: it shows a trailer, and its page isn't part of the app.
    const { violations } = await checker.run({ resultTypes: ['violations'], iframes: false });
    return violations.map(({ id, nodes: [first] }) => `${id}: ${first?.html} ${first?.failureSummary}`);
  });
}
