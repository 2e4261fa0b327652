import type { Page } from 'playwright-core';
import { expect } from 'vitest';

const backKeys = /^(Esc|Backspace|Alt\+ArrowLeft)$/;
const backButtons = /^(click on "(Close|Back to library)"|side button)$/;
const focusKeepers = /^(Up|Down|Left|Right|sort)$/;

/**
 * A list or a title can open while the walk types. So this notes each text that is typed into a list's search
 * together with its place. Returns the last note since the call before, or an empty object. Runs in the page.
 */
function takeTyped(): { readonly place?: string; readonly text?: string } {
  const { dataset } = document.body;
  window.oninput ??= ({ target }) => {
    if (!(target instanceof HTMLInputElement) || !target.closest('.app-shell__desktop-route-search')) return;
    dataset.typed = JSON.stringify({ place: location.hash, text: target.value });
  };
  const typed = dataset.typed ?? '{}';
  delete dataset.typed;
  return JSON.parse(typed);
}

/** Returns what a person sees. Runs in the page. */
function look() {
  const listSeen = (selector: string) =>
    [...document.querySelectorAll(selector)].filter((it) => it.checkVisibility({ visibilityProperty: true }));
  const [box] = listSeen('.app-shell__desktop-route-search input') as HTMLInputElement[];
  const names = listSeen('.app-shell__playlist-title, .app-shell__live-name, .app-shell__vod-name');
  const [focused] = listSeen('body :focus, [role="dialog"], iframe').map((element) =>
    element.getBoundingClientRect(),
  );
  return {
    place: location.hash,
    isPlaying: document.querySelector('.app-playback') !== null,
    /** The text in the list's search box. Undefined while the box is hidden. */
    search: box?.value,
    names: names.map(({ textContent }) => textContent.toLowerCase()),
    /** True also while a dialog is open, which answers the keys itself, or a trailer, whose page may get them. */
    hasFocus: focused !== undefined,
    isFocusInView: focused !== undefined && focused.bottom > 0 && focused.top < innerHeight,
  };
}

/** Returns true for a screen on which no playlist and no title is open. */
const isScreen = (place: string) => /^#\/(search\/)?[^/]*$/.test(place);

/** Returns true for the player's own routes. While the route is another one, the player covers its place. */
const isPlayer = (place: string) => /\bplayer\b/.test(place);

/** Returns a function that checks, after each step of a walk, what holds between screens. */
export function createWalkRules(page: Page) {
  /** The open places, one above the other, with the text in each one's search. */
  let places: readonly { readonly name: string; readonly search: string }[] = [];
  /** True if the player covered the last place. */
  let wasCovered = false;

  return async function check(step: string, message: string) {
    const typed = await page.evaluate(takeTyped);
    const { place, search, isPlaying } = await page.evaluate(look);
    const findText = (name: string) => {
      if (name === typed.place) return typed.text ?? '';
      // Opening a playlist ends the search for playlists.
      return isScreen(name) ? '' : (places.find((it) => it.name === name)?.search ?? '');
    };

    const [last, below] = places.toReversed();
    const hasMoved = place !== last?.name;
    // Back closes the player first, and the place beneath it stays open.
    const target = wasCovered ? last : below;
    const isBack = backKeys.test(step) || backButtons.test(step);
    if (hasMoved && target && isBack) expect(place, `Back led elsewhere. ${message}`).toBe(target.name);
    if ((hasMoved || wasCovered) && search !== undefined)
      expect(search, `This was typed elsewhere. ${message}`).toBe(findText(place));

    const row = places.findIndex(({ name }) => name === place);
    const covered = isScreen(place) ? [] : places.slice(0, row < 0 ? undefined : row);
    places = [
      ...covered.filter(({ name }) => !isPlayer(name)).map(({ name }) => ({ name, search: findText(name) })),
      { name: place, search: search ?? findText(place) },
    ];
    wasCovered = isPlaying && !isPlayer(place);

    const findFaults = async () => {
      const now = await page.evaluate(look);
      const text = now.search?.trim().toLowerCase() ?? '';
      return [
        ...now.names.filter((name) => !name.includes(text)).map((name) => `"${name}" isn't a hit.`),
        ...(focusKeepers.test(step) && !now.hasFocus ? ['Nothing has the focus.'] : []),
        ...(backKeys.test(step) && !now.isFocusInView ? ['Nothing in view has the focus.'] : []),
      ];
    };
    await expect.poll(findFaults, { message }).toEqual([]);
  };
}
