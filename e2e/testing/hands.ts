import type { Locator } from 'playwright-core';
import { expect } from 'vitest';
import type { App } from './app';

/**
 * What a person does in the app's lists. `createMouse` does it all by mouse, `createKeyboard` all by
 * keyboard.
 */
export interface Hands {
  /** Opens the page with this title from the sidebar. */
  visit(title: string): Promise<void>;
  /** Clicks the card at this row, or presses Enter on it. Just after an edit, the app ignores both. */
  activate(row: number): Promise<void>;
  openMenu(row: number): Promise<void>;
  /** Presses buttons of the header, the detail page or the topmost dialog, one after the other. */
  choose(...names: string[]): Promise<void>;
  /** Clicks `target`, or presses Enter on it. */
  press(target: Locator): Promise<void>;
  /** Chooses "Move" in the card's menu. But if the card is to move down, `createMouse` drags it. */
  move(from: number, to: number): Promise<void>;
  search(text: string): Promise<void>;
  enterPin(pin: string): Promise<void>;
  back(): Promise<void>;
}

/** Presses the mouse's side button for Back, with the pointer over the middle of the screen. */
export async function pressSideButton({ page }: App) {
  const mouse = await page.context().newCDPSession(page);
  for (const type of ['mousePressed', 'mouseReleased'] as const) {
    await mouse.send('Input.dispatchMouseEvent', { type, button: 'back', x: 700, y: 300 });
  }
  await mouse.detach();
}

export const findCards = ({ page }: App) => page.locator('button[data-id]:visible');

const findSearchField = ({ page }: App) => page.locator('.app-shell__desktop-route-search input');

async function findButton({ page }: App, name: string) {
  const button = page.getByRole('button', { name, exact: true }).last();
  await button.waitFor();
  return button;
}

/**
 * Double-clicks, as many people do. The app must ignore the second click: after Delete in a menu, it would
 * hit the Delete button of the dialog that has just opened.
 */
const doubleClick = (target: Locator) => target.dblclick({ delay: 50, position: { x: 16, y: 12 } });

const findMovingCard = ({ page }: App) => page.locator('.is-moving');

/** Repeats `act`, the click or key that ends a move, because the app ignores it if it comes too early. */
async function endMove(app: App, act: () => Promise<void>) {
  await findMovingCard(app).waitFor();
  await expect.poll(() => act().then(() => findMovingCard(app).count())).toBe(0);
}

export function createMouse(app: App): Hands {
  async function choose(...names: string[]) {
    for (const name of names) await doubleClick(await findButton(app, name));
  }
  const openMenu = (row: number) => findCards(app).nth(row).click({ button: 'right' });
  return {
    choose,
    openMenu,
    press: (target) => target.click(),
    visit: (title) => app.page.getByTitle(title, { exact: true }).first().click(),
    activate: (row) => doubleClick(findCards(app).nth(row)),
    async move(from, to) {
      const target = findCards(app).nth(to);
      if (to > from) return findCards(app).nth(from).dragTo(target);
      await openMenu(from);
      await choose('Move');
      await endMove(app, () => target.click());
    },
    search: (text) => findSearchField(app).fill(text),
    async enterPin(pin) {
      for (const digit of pin) await (await findButton(app, digit)).click();
      await choose('OK');
    },
    back: () => choose('Close'),
  };
}

export function createKeyboard(app: App): Hands {
  /**
   * Moves the focus to `target`. Presses the arrow keys within a list or a detail page, and Tab everywhere
   * else.
   */
  async function reach(target: Locator) {
    for (let presses = 0; presses < 400; presses++) {
      const key = await target.evaluate((element) => {
        const focused = document.activeElement ?? document.body;
        if (focused === element) return null;
        if (focused === document.body) return 'ArrowDown';
        const isAfter = (focused.compareDocumentPosition(element) & Node.DOCUMENT_POSITION_FOLLOWING) !== 0;
        if (focused.matches('button[data-id]') && element.matches('button[data-id]')) {
          return isAfter ? 'ArrowDown' : 'ArrowUp';
        }
        if (focused.closest('.app-shell__vod-detail') && element.closest('.app-shell__vod-detail-body')) {
          const [from, to] = [focused.getBoundingClientRect(), element.getBoundingClientRect()];
          if (to.top >= from.bottom) return 'ArrowDown';
          return to.bottom <= from.top ? 'ArrowUp' : isAfter ? 'ArrowRight' : 'ArrowLeft';
        }
        return isAfter ? 'Tab' : 'Shift+Tab';
      });
      if (!key) return;
      await app.page.keyboard.press(key);
    }
    throw new Error(`The keys don't reach ${target}.`);
  }

  async function press(target: Locator) {
    await reach(target);
    await app.press('Enter');
  }

  async function choose(...names: string[]) {
    for (const name of names) await press(await findButton(app, name));
  }

  async function openMenu(row: number) {
    await reach(findCards(app).nth(row));
    // For a moment after an edit, cards ignore keys, so this tries again.
    await expect
      .poll(async () => {
        await app.page.keyboard.down('Enter');
        try {
          await app.page.getByRole('dialog').waitFor({ timeout: 2500 });
          return true;
        } finally {
          await app.page.keyboard.up('Enter');
        }
      })
      .toBe(true);
  }

  return {
    choose,
    press,
    openMenu,
    visit: (title) => press(app.page.getByTitle(title, { exact: true }).first()),
    activate: (row) => press(findCards(app).nth(row)),

    async move(from, to) {
      await openMenu(from);
      await choose('Move');
      await findMovingCard(app).and(app.page.locator(':focus')).waitFor();
      for (let step = 0; step < Math.abs(to - from); step++) await app.press(to > from ? 'Down' : 'Up');
      await endMove(app, () => app.press('Enter'));
    },

    async search(text) {
      await reach(findSearchField(app));
      await app.page.keyboard.press('ControlOrMeta+A');
      await app.page.keyboard.press('Delete');
      await app.page.keyboard.type(text);
    },

    async enterPin(pin) {
      await findButton(app, 'OK');
      await app.page.keyboard.type(pin);
      await choose('OK');
    },

    back: () => app.press('Esc'),
  };
}
