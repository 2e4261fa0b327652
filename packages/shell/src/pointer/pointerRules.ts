import { isEditableElement } from '../keys/keyMeanings';
import { pressBack } from '../keys/shellKeys';

/**
 * Selects the controls for which the second click of a double click counts too: fields, and buttons that
 * people press many times in a row.
 */
const takesQuickClicks = [
  'input, textarea, select',
  '.app-shell__parental-pin-key',
  '.app-playback__control-rewind',
  '.app-playback__control-forward',
  '.app-playback__epg-step',
].join();

/** `MouseEvent.button` for a mouse's side buttons. In a browser, they open the previous or next page. */
const sideButtons = { back: 3, forward: 4 };

/**
 * Ignores the second click of a double click. Many people double-click everything, and the second click could
 * hit another control, such as the button that confirms a deletion.
 */
function ignoreSecondClicks(listeners: AbortController) {
  /** The control that got the first click, if it is one of `takesQuickClicks`. */
  let quickControl: Element | null = null;

  function handle(event: MouseEvent) {
    const control = event.target instanceof Element ? event.target.closest(takesQuickClicks) : null;
    // `detail` counts quick clicks in a row, from 1. It is 0 for a click that a key or a script makes.
    if (event.detail === 1) quickControl = control;
    if (event.detail < 2 || (control && control === quickControl)) return;
    event.preventDefault();
    event.stopPropagation();
  }

  for (const type of ['mousedown', 'click'] as const) {
    window.addEventListener(type, handle, { capture: true, signal: listeners.signal });
  }
}

function answerSideButtons(event: MouseEvent) {
  const isBack = event.button === sideButtons.back;
  if (!isBack && event.button !== sideButtons.forward) return;
  // On `mousedown`, the browser would focus what lies beneath the pointer, and Back depends on the focus.
  event.preventDefault();
  const { activeElement } = document;
  // As with every click elsewhere, a text field loses the focus.
  if (event.type === 'mousedown' && isEditableElement(activeElement)) activeElement.blur();
  if (event.type === 'mouseup' && isBack) pressBack();
}

/**
 * Refuses files and links that are dropped on the page. Otherwise, they would open in place of the interface
 * or in a browser's window.
 */
function refuseDrop(event: DragEvent) {
  const { dataTransfer, target } = event;
  const isTextForField = isEditableElement(target) && !dataTransfer?.types.includes('Files');
  // A list that accepts a dragged card has already called `preventDefault`.
  if (event.defaultPrevented || isTextForField) return;
  event.preventDefault();
  if (dataTransfer) dataTransfer.dropEffect = 'none';
}

/** Applies the rules for the mouse to the whole page until the returned function is called. */
export function bindPointerRules(): () => void {
  const listeners = new AbortController();
  ignoreSecondClicks(listeners);
  window.addEventListener('mousedown', answerSideButtons, listeners);
  window.addEventListener('mouseup', answerSideButtons, listeners);
  window.addEventListener('dragover', refuseDrop, listeners);
  window.addEventListener('drop', refuseDrop, listeners);
  return () => listeners.abort();
}
