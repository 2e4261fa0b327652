import type { App } from './app';

/** Returns the names on the cards of History or Search, grouped by the title of their section. */
export const readSections = ({ page }: App): Promise<Record<string, string[]>> =>
  page.locator('.app-search__section').evaluateAll((sections) => {
    const readNames = (section: Element) =>
      [...section.querySelectorAll('.app-search__title, strong')].map((name) => name.textContent);
    return Object.fromEntries(sections.map((it) => [it.querySelector('h2')?.textContent, readNames(it)]));
  });

/** Finds the first card of the section with this title. */
export const findSectionCard = ({ page }: App, title: string) =>
  page
    .locator('.app-search__section', { has: page.getByRole('heading', { name: title }) })
    .locator('.app-search__card')
    .first();
