import axe from 'axe-core';
import type { Page } from 'playwright-core';

/** What axe-core finds wrong with the page as it stands: one line for each rule, with its first element. */
export async function findViolations(page: Page) {
  if (!(await page.evaluate(() => 'axe' in window))) await page.evaluate(axe.source);
  return page.evaluate(async () => {
    // A text that is still fading in has too little contrast.
    const ending = document.getAnimations().filter(({ effect }) => effect?.getTiming().iterations === 1);
    await Promise.allSettled(ending.map(({ finished }) => finished));

    const checker: typeof axe = Reflect.get(window, 'axe');
    // The only frame shows the trailer, which is a page of the web service.
    const { violations } = await checker.run({ resultTypes: ['violations'], iframes: false });
    return violations.map(({ id, nodes: [first] }) => `${id}: ${first?.html} ${first?.failureSummary}`);
  });
}
