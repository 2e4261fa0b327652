import { consumeModalKeyboardEvent, getKeyCode, isActivationEvent, isBackKeyEvent } from '@qelvo/shell';
import type { KeyboardEvent } from 'react';
import { logKey, readArrow, stepFocus } from '../keys';
import { navigateToDrivePanel } from './panelRoute';

/**
 * The Drive panel's key handler finds these buttons by the first `data` attribute, and the shell's key
 * handler by the second.
 */
export const panelButton = {
  type: 'button',
  'data-drive-focusable': true,
  'data-sn-focusable': true,
} as const;

export const drivePanelFocusSelector = "[data-drive-focusable='true']";

/**
 * In the list of backups, Up and Down move to the same button of the row above or below. Up in the first row
 * moves to the previous control.
 */
function moveVertically(event: KeyboardEvent, button: HTMLElement, step: 1 | -1) {
  const { driveRowRole, driveRowIndex } = button.dataset;
  if (!driveRowRole) stepFocus(event, drivePanelFocusSelector, step);
  else if (step < 0 && driveRowIndex === '0') stepFocus(event, drivePanelFocusSelector, step);
  else stepFocus(event, `[data-drive-row-role="${driveRowRole}"]`, step);
}

export function handleDrivePanelKeyDown(event: KeyboardEvent, isExpanded: boolean) {
  const button = event.target;
  if (!(button instanceof HTMLElement)) return;
  logKey('drive-panel-keydown', event, isExpanded ? 'expanded' : 'compact');
  const arrow = readArrow(event);
  if (isActivationEvent(event)) {
    consumeModalKeyboardEvent(event);
    // If the key that opened the panel is still held, it must not click the focused Back button.
    if (!event.repeat) button.click();
  } else if (isBackKeyEvent(event.key, getKeyCode(event)) || (arrow === 'left' && !isExpanded)) {
    consumeModalKeyboardEvent(event);
    navigateToDrivePanel(false);
  } else if (arrow === 'up' || arrow === 'down') {
    moveVertically(event, button, arrow === 'up' ? -1 : 1);
  }
}
