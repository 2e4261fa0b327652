import { createHash } from 'node:crypto';
import { expect } from 'vitest';
import type { App } from './app';
import { pressSideButton } from './hands';
import { createWalkRules } from './walkRules';

/** A key that appears twice here is pressed twice as often. */
const keys = `Down Down Down Down Up Up Right Right Right Left Left Enter Enter Enter Enter Tab Tab Shift+Tab
  Esc Backspace Space PageDown PageUp Home End a e f m 1 Control+f Control+k Alt+ArrowLeft`.split(/\s+/);

/** `walkAtRandom` goes to the next of these routes after every `stepsPerLeg` steps. */
const screens = 'live movies series live favorites history search movies downloads settings series providers';
const stepsPerLeg = 40;
const mostEscapes = 20;

/** Returns a function that gives random numbers from 0 to below 1. The same seed gives the same numbers. */
function createRandom(seed: number) {
  let count = 0;
  return () => createHash('sha256').update(`${seed} ${count++}`).digest().readUInt32BE() / 2 ** 32;
}

/** A leg that starts on one of these screens begins with a playlist. */
const browseScreens = /^(live|movies|series)$/;
const playlistCard = '.app-shell__playlist-card';
const anyControl = 'button, a, input, [role="slider"], [tabindex]';

/** Picks a control that the mouse can reach, but seldom one in the sidebar. Runs in the page. */
function findControl({ selector, chance }: { selector: string; chance: number }) {
  const controls = [...document.querySelectorAll(selector)]
    // The window's own buttons would close or hide the window.
    .filter((element) => !element.closest('.desktop-window-chrome'))
    .flatMap((element) => {
      const { left, top, width, height } = element.getBoundingClientRect();
      const [x, y] = [left + width / 2, top + height / 2];
      if (width === 0 || y < 0 || y > innerHeight || !element.contains(document.elementFromPoint(x, y)))
        return [];
      const name = (element.ariaLabel ?? element.getAttribute('title') ?? element.textContent).slice(0, 30);
      return Array(element.closest('.desktop-sidebar') ? 1 : 6).fill({ x, y, name });
    });
  return controls[Math.floor(chance * controls.length)] as { x: number; y: number; name: string } | undefined;
}

/** Returns whether a dialog or the player covers the screen. Runs in the page. */
const isCovered = () => document.querySelector('[role="dialog"], .app-playback, iframe') !== null;

/** Returns whether the focus is in the sidebar, with no dialog and no player open. Runs in the page. */
const isAtSidebar = () =>
  !document.querySelector('[role="dialog"], .app-playback') &&
  document.activeElement?.closest('.desktop-sidebar') != null;

/**
 * Presses keys and clicks at random; the same seed gives the same input. After every `stepsPerLeg` steps,
 * Escape must lead back to the sidebar.
 */
export async function walkAtRandom(app: App, { seed, steps }: { seed: number; steps: number }) {
  const random = createRandom(seed);
  const { page } = app;
  const readHash = () => page.evaluate(() => location.hash);

  /** Clicks a control that matches `selector`, and returns its name, or null if the mouse can reach none. */
  async function click(selector: string, chance: number, options?: Parameters<typeof page.mouse.click>[2]) {
    const control = await page.evaluate(findControl, { selector, chance });
    if (control) await page.mouse.click(control.x, control.y, options);
    return control?.name ?? null;
  }

  /** Sorts the opened playlist. Returns null if the button for this can't be reached. */
  async function sort(choice: number) {
    if ((await click('[title="Sort List"]', 0)) === null) return null;
    const dialog = page.getByRole('dialog');
    // The first four buttons are the ways to sort.
    await dialog
      .getByRole('button')
      .nth(Math.floor(choice * 4))
      .click();
    await dialog.getByRole('button', { name: 'OK' }).focus();
    await app.press('Enter');
    await expect.poll(() => page.locator('.tv-spinner').count()).toBe(0);
    return 'sort';
  }

  /** Opens a deleted playlist or, if a playlist is open, a deleted title in it. Returns null elsewhere. */
  async function openDeleted() {
    const [, list, source = ''] =
      /^(#\/(?:live|movies|series)(?:\/[^/]+)?)(?:.*(\/source\/.*))?/.exec(await readHash()) ?? [];
    if (!list || (await page.evaluate(isCovered))) return null;
    await app.goto(`${list}/deleted${source}`);
    await expect.poll(readHash).not.toContain('/deleted');
    return 'a deleted one';
  }

  async function takeStep(): Promise<string> {
    const [kind, choice] = [random(), random()];
    if (kind < 0.6) {
      const key = keys[Math.floor(choice * keys.length)] ?? '';
      await app.press(key);
      return key;
    }
    if (kind < 0.62) {
      await page.mouse.wheel(0, (choice - 0.3) * 4000);
      return 'wheel';
    }
    if (kind < 0.66) {
      const letter = 'aeimst'[Math.floor(choice * 6)] ?? '';
      await app.press(`Control+f ${letter}`);
      return `search ${letter}`;
    }
    if (kind < 0.68) {
      await pressSideButton(app);
      return 'side button';
    }
    // Most screens have nothing to sort and nothing to delete. There, these steps are clicks as well.
    const deed = kind < 0.74 ? await sort(choice) : kind < 0.77 ? await openDeleted() : null;
    if (deed) return deed;
    const [press, options] =
      kind < 0.92
        ? (['click', {}] as const)
        : kind < 0.95
          ? (['double click', { clickCount: 2 }] as const)
          : (['right click', { button: 'right' }] as const);
    return `${press} on "${await click(anyControl, choice, options)}"`;
  }

  // Escape closes neither this dialog nor a trailer whose web page has the focus. Only their buttons do.
  const deletion = page.getByRole('dialog').filter({ hasText: 'Delete playlists?' });
  const wayOut = deletion
    .getByRole('button', { name: 'Cancel' })
    .or(page.locator('.app-shell__trailer-back'));

  async function escapeToSidebar() {
    for (let count = 0; count < mostEscapes; count++) {
      if (await page.evaluate(isAtSidebar)) return true;
      if (await wayOut.isVisible()) await wayOut.click();
      else await app.press('Esc');
    }
    return false;
  }

  /** True after the question whether to delete the provider, because a random key or click can say yes. */
  let mayLackProvider = false;

  /** Adds the provider again if the walk has deleted it. */
  async function restoreProvider() {
    await page.getByText('Deleting provider…').waitFor({ state: 'detached' });
    await app.goto('#/providers');
    const provider = page.locator('.app-shell__provider-row');
    await provider.or(page.getByText('No providers yet')).first().waitFor();
    if ((await provider.count()) === 0) await app.addProvider('panel');
    mayLackProvider = false;
  }

  const check = createWalkRules(page);
  const starts = screens.split(' ');
  for (let leg = 0; leg * stepsPerLeg < steps; leg++) {
    const start = starts[leg % starts.length] ?? '';
    const trail = [`#/${start}`];
    if (mayLackProvider) await restoreProvider();
    // Edit Mode, in which a click only selects a playlist, lasts until its screen is left.
    if ((await readHash()) === trail[0]) await app.goto('#/history');
    await app.goto(`#/${start}`);
    if (browseScreens.test(start)) {
      await page.locator(playlistCard).first().waitFor();
      await check('', trail.join());
      trail.push(`click on "${await click(playlistCard, random())}"`);
      await expect.poll(readHash, { message: trail.join() }).not.toBe(trail[0]);
    }
    for (let step = 0; step < stepsPerLeg; step++) {
      // What the step before has opened may be there only now.
      await check('', trail.join(', '));
      mayLackProvider ||= await page.getByText('Delete Provider?').isVisible();
      trail.push(await takeStep());
      await check(trail.at(-1) ?? '', trail.join(', '));
    }
    const message = `Leg ${leg} of seed ${seed}: ${trail.join(', ')}`;
    await expect.poll(escapeToSidebar, { message }).toBe(true);
    expect(app.takeErrors(), message).toEqual([]);
  }
}
