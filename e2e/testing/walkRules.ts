import type { Page } from 'playwright-core';
import { expect } from 'vitest';

const backKeys = /^(Esc|Backspace|Alt\+ArrowLeft)$/;
const backButtons = /^(click on "(Close|Back to library)"|side button)$/;
const focusKeepers = /^(Up|Down|Left|Right|sort)$/;

/** Returns what a person sees. Runs in the page. */
function look() {
  const listSeen = (selector: string) =>
    [...document.querySelectorAll(selector)].filter((it) => it.checkVisibility({ visibilityProperty: true }));
  const [box] = listSeen('.app-shell__desktop-route-search input') as HTMLInputElement[];
  const names = listSeen('.app-shell__playlist-title, .app-shell__live-name, .app-shell__vod-name');
  const [focused] = listSeen('body :focus, [role="dialog"], iframe').map((element) =>
    element.getBoundingClientRect(),
  );
  const isPlaying = document.querySelector('.app-playback') || location.hash.includes('/player');
  return {
    place: isPlaying ? 'the player' : location.hash,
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

/** Returns a function that checks, after each step of a walk, what holds between screens. */
export function createWalkRules(page: Page) {
  /** The open places, one above the other, with the text that was last seen in each one's search. */
  let places: { readonly name: string; readonly search: string }[] = [];

  return async function check(step: string, message: string) {
    const { place, search } = await page.evaluate(look);
    const [last, below] = places.toReversed();
    let typed = last?.search ?? '';
    if (place !== last?.name) {
      const isBack = backKeys.test(step) || backButtons.test(step);
      if (below && isBack) expect(place, `Back led elsewhere. ${message}`).toBe(below.name);
      const row = places.findIndex(({ name }) => name === place);
      // Opening a playlist ends the search for playlists.
      typed = isScreen(place) ? '' : (places[row]?.search ?? '');
      if (search !== undefined) expect(search, `This was typed elsewhere. ${message}`).toBe(typed);
      places = isScreen(place) ? [] : places.slice(0, row < 0 ? undefined : row);
    } else places = places.slice(0, -1);
    places = [...places, { name: place, search: search ?? typed }];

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
