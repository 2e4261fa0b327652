import { createMouse, findCards, pressSideButton } from './testing/hands';
import { type App, expect, test } from './testing/journey';
import { findSectionCard } from './testing/sections';
import { createWalk } from './testing/walk';

const searchBox = '.app-shell__desktop-route-search input';

const waysBack: Record<string, (app: App) => Promise<unknown>> = {
  Escape: ({ press }) => press('Esc'),
  Backspace: ({ press }) => press('Backspace'),
  'Alt+Left': ({ press }) => press('Alt+ArrowLeft'),
  '‹': ({ page }) => page.locator('.app-shell__desktop-back:visible').click(),
  'the mouse button for Back': pressSideButton,
};

/** Returns what a person sees: the page's title, the text of the list's search, and the first cards. */
const look = async (app: App) => ({
  title: await app.page.locator('h1:visible').textContent(),
  search: await app.page
    .locator(`${searchBox}:visible`)
    .evaluateAll(([box]: HTMLInputElement[]) => box?.value),
  cards: (await createWalk(app, createMouse(app)).readNames()).slice(0, 5),
});

test('each way back leads from a title to its hit, to the whole list, and to where the list was opened', async ({
  start,
}) => {
  const app = await start({ provider: 'panel' });
  await app.goto('#/movies');
  await findCards(app).first().waitFor();
  const playlists = await look(app);
  await findCards(app).nth(1).click();
  await findCards(app).nth(17).waitFor();
  // This film is further down than the list loads at first.
  await findCards(app).last().scrollIntoViewIfNeeded();
  const film = (await findCards(app).nth(30).locator('.app-shell__vod-name').textContent()) ?? '';

  async function search() {
    await app.page.locator(searchBox).fill(film);
    await findCards(app).first().filter({ hasText: film }).waitFor();
    return look(app);
  }

  for (const [message, goBack] of Object.entries(waysBack)) {
    await app.goto('#/history');
    await findSectionCard(app, 'Playlists').click();
    const hits = await search();
    await findCards(app).first().click();
    await expect.poll(() => look(app), { message }).toMatchObject({ title: film });

    await goBack(app);
    await expect.poll(() => look(app), { message }).toEqual(hits);
    await goBack(app);
    await expect.poll(() => findCards(app).count(), { message }).toBeGreaterThan(17);
    expect(await look(app), message).toMatchObject({ title: hits.title, search: '' });
    expect(await app.focused(), message).toContain(film);
    await goBack(app);
    await expect.poll(() => look(app), { message }).toMatchObject({ title: 'History' });
  }

  await app.goto('#/movies');
  await findCards(app).nth(1).click();
  await app.page.locator('.app-shell__vod-row').first().waitFor();
  const all = await look(app);
  await search();
  await app.page.locator(searchBox).fill('');
  await expect.poll(() => look(app), { message: 'a search that is deleted in its box' }).toEqual(all);
  await search();
  await app.page.locator('.desktop-sidebar').getByTitle('Movies').click();
  await expect.poll(() => look(app)).toEqual(playlists);

  await findCards(app).first().focus();
  await pressSideButton(app);
  expect(await app.focused()).toContain('Movies');
  await pressSideButton(app);
  await expect.poll(() => look(app)).toMatchObject({ title: 'History' });
});
