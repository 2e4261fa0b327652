import { type Direction, resolveFocusableNodes } from '@qelvo/shell';

const enabled = '[data-sn-focusable="true"]:not([disabled])';
const controlsRow = '.app-playback .app-playback__controls-row';
const rowButtons = `${controlsRow} .app-playback__control-button${enabled}`;
const primaryControl = `${controlsRow} .app-playback__control-play${enabled}`;
const progressBar = `.app-playback [role="slider"]${enabled}`;

/** Neither a control nor anything else that a person could have chosen has it. */
export const isFocusLost = () => document.activeElement?.matches('body, .app-playback') !== false;

export const isControlButtonFocused = () =>
  document.activeElement?.closest(`${controlsRow} .app-playback__control-button`) != null;

export const isProgressBarFocused = () => document.activeElement?.role === 'slider';

export function focusNode(node: HTMLElement | null | undefined) {
  node?.focus();
  return node != null && document.activeElement === node;
}

/** The play button, or else the first one beside it. While the controls are hidden there is none to focus. */
export const focusPrimaryControl = () =>
  focusNode(resolveFocusableNodes(primaryControl)[0]) || focusNode(resolveFocusableNodes(rowButtons)[0]);

/** Controls that have just been told to show are drawn a moment later. */
export function focusPrimaryControlWithRetry(attempts = 4) {
  if (focusPrimaryControl() || attempts === 1) return;
  setTimeout(focusPrimaryControlWithRetry, 16, attempts - 1);
}

/** One step along the list, never past its ends; from elsewhere, to its beginning. */
export function moveLinearFocus(nodes: readonly HTMLElement[], direction: Direction) {
  const current = nodes.findIndex((node) => node.matches(':focus'));
  const step = direction === 'right' || direction === 'down' ? 1 : -1;
  return focusNode(nodes[current < 0 ? 0 : current + step]);
}

/** Where an arrow leads among the controls by their order, wherever they lie. */
export function moveFocusAmongControls(direction: Direction) {
  const buttons = resolveFocusableNodes(rowButtons);
  const focusProgressBar = () => focusNode(resolveFocusableNodes(progressBar)[0]);
  if (isFocusLost()) return focusPrimaryControl() || focusProgressBar();
  if (isProgressBarFocused()) return direction === 'up' && focusPrimaryControl();
  const isVertical = direction === 'up' || direction === 'down';
  if (isVertical && isControlButtonFocused()) return direction === 'down' && focusProgressBar();
  return moveLinearFocus(buttons, direction);
}

/** While the controls are hidden nothing has the focus: the key that wakes them presses none of them. */
export const pressFocusedButton = () =>
  document.activeElement?.closest<HTMLElement>('.app-playback button')?.click();
