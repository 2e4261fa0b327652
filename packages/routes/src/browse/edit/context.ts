import { sendAppEvent } from '@qelvo/shell';
import type { BrowseCore, BrowseFlow } from '../contracts';

export interface EditContext extends BrowseCore {
  readonly flow: BrowseFlow;
}

/** Moves the focus to the list in the next frame, when a dialog that was just closed is gone. */
export function dispatchBrowseFocusContent() {
  requestAnimationFrame(() => sendAppEvent('qelvo:focus-browse-content'));
}
