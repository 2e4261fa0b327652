import { type Direction, resolveFocusableNodes } from '@qelvo/shell';

const enabled = '[data-sn-focusable="true"]:not([disabled])';
const controlsRow = '.app-playback .app-playback__controls-row';
const rowButtons = `${controlsRow} .app-playback__control-button${enabled}`;
const primaryControl = `${controlsRow} .app-playback__control-play${enabled}`;
const progressBar = `.app-playback [role="slider"]${enabled}`;

/** True when no button or other control has the focus, only the page or the player itself. */
export const isNoControlFocused = () => document.activeElement?.matches('body, .app-playback') !== false;

export const isControlButtonFocused = () =>
  document.activeElement?.closest(`${controlsRow} .app-playback__control-button`) != null;

export const isProgressBarFocused = () => document.activeElement?.role === 'slider';

export function focusNode(node: HTMLElement | null | undefined) {
  node?.focus();
  return node != null && document.activeElement === node;
}

/** Focuses the play button, or else the first other button. Returns false while the controls are hidden. */
export const focusPrimaryControl = () =>
  focusNode(resolveFocusableNodes(primaryControl)[0]) || focusNode(resolveFocusableNodes(rowButtons)[0]);

/** Tries a few times, because the controls may not be visible yet. */
export function focusPrimaryControlWithRetry(attempts = 4) {
  if (focusPrimaryControl() || attempts === 1) return;
  setTimeout(focusPrimaryControlWithRetry, 16, attempts - 1);
}

/** Moves the focus by one node, never past either end. If no node has the focus, the first one gets it. */
export function moveLinearFocus(nodes: readonly HTMLElement[], direction: Direction) {
  const current = nodes.findIndex((node) => node.matches(':focus'));
  const step = direction === 'right' || direction === 'down' ? 1 : -1;
  return focusNode(nodes[current < 0 ? 0 : current + step]);
}

/**
 * Left and right move the focus along the row of buttons, up and down move it between the buttons and the
 * progress bar.
 */
export function moveFocusAmongControls(direction: Direction) {
  const buttons = resolveFocusableNodes(rowButtons);
  const focusProgressBar = () => focusNode(resolveFocusableNodes(progressBar)[0]);
  if (isNoControlFocused()) return focusPrimaryControl() || focusProgressBar();
  if (isProgressBarFocused()) return direction === 'up' && focusPrimaryControl();
  const isVertical = direction === 'up' || direction === 'down';
  if (isVertical && isControlButtonFocused()) return direction === 'down' && focusProgressBar();
  return moveLinearFocus(buttons, direction);
}

/**
 * Presses the focused button. Does nothing while the controls are hidden, because no button has the focus
 * then.
 */
export const pressFocusedButton = () =>
  document.activeElement?.closest<HTMLElement>('.app-playback button')?.click();
