/*
 * Plays lists of steps against the app's spatial navigation controller and reports where the focus
 * is after each step. Every walk builds the same small page of a sidebar, a header and content,
 * starts a controller on it, and stops that controller before the next walk begins.
 */
import { createAppSpatialNavigationController } from '../focus/controller';

const style = 'position: fixed; width: 100px; height: 40px;';
/**
 * The numbers are pixels from the window's top left corner, as each button has a fixed position of
 * its own. Buttons are 100 wide, so `a1` at 200 and `a2` at 320 leave a gap of 20.
 */
const button = (id: string, left: number, top: number, attributes = 'data-sn-focusable="true"') =>
  `<button id="${id}" ${attributes} style="${style} left: ${left}px; top: ${top}px">${id}</button>`;

/**
 * Two buttons are there as special cases: `scrolled` ends 20 pixels above the window's top edge,
 * and `hidden` isn't displayed, although it has a place below `a2`.
 */
const page = `
  <nav class="desktop-sidebar">
    ${button('history', 0, 100, 'data-sidebar-id="history"')}
    ${button('live', 0, 150, 'data-sidebar-id="live" aria-current="page"')}
  </nav>
  <div class="tv-shell__header">${button('edit', 400, 0)}${button('plus', 520, 0)}</div>
  <div class="tv-shell__content" style="position: fixed; inset: 90px 0 0 190px">
    ${button('scrolled', 400, -60)}
    ${button('a1', 200, 100)}${button('a2', 320, 100)}
    ${button('b1', 200, 150)}${button('hidden', 320, 150, 'data-sn-focusable="true" hidden')}
    <input id="field" value="text" data-sn-focusable="true" style="${style} left: 200px; top: 200px" />
  </div>`;

/**
 * The empty attributes leave out `data-sn-focusable`, which the page's own buttons outside the
 * sidebar have.
 */
const dialog = `
  <div class="app-shell__modal-overlay">${button('yes', 200, 300, '')}${button('no', 320, 300, '')}</div>`;

/** Does each step and lists what then has the focus. "#id" focuses an element, "+dialog" opens a dialog. */
function walk(steps: readonly string[]) {
  // Also removes a dialog that an earlier walk has opened.
  document.body.innerHTML = page;
  const controller = createAppSpatialNavigationController();
  const stop = controller.init();
  const focused = steps.map((step) => {
    if (step === '+dialog') document.body.insertAdjacentHTML('beforeend', dialog);
    else if (step === 'pause') controller.pause();
    else if (step === 'header') window.dispatchEvent(new Event('qelvo:focus-header'));
    else if (step.startsWith('#')) document.querySelector<HTMLElement>(step)?.focus();
    else {
      // A step that matches no case above is the end of an arrow key's name, so "Down" sends
      // `ArrowDown`. The event has to bubble to reach listeners further up than the focused
      // element.
      const target = document.activeElement ?? document.body;
      target.dispatchEvent(new KeyboardEvent('keydown', { key: `Arrow${step}`, bubbles: true }));
    }
    // The body has no id, so it is reported as "nothing".
    return document.activeElement?.id || 'nothing';
  });
  stop();
  return focused.join(' ');
}

/**
 * "#a1 Right" makes two steps and so a result of two words, the first being "a1".
 */
export default (walks: readonly string[]) => walks.map((steps) => walk(steps.split(' ')));
