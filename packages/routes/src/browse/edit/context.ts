import { sendAppEvent } from '@qelvo/shell';
import type { BrowseCore, BrowseFlow } from '../contracts';

/** The parts of the browse screen that the edit modes use. */
export interface EditContext extends BrowseCore {
  readonly flow: BrowseFlow;
}

/** Moves the focus back to the list, once the list is drawn without the dialog that was open. */
export function dispatchBrowseFocusContent() {
  requestAnimationFrame(() => sendAppEvent('qelvo:focus-browse-content'));
}
