import { sendAppEvent } from '@qelvo/shell';
import type { BrowseCore, BrowseFlow } from '../contracts';

/** What the edit modes work with. */
export interface EditContext extends BrowseCore {
  readonly flow: BrowseFlow;
}

/** Asks the list for the focus once it has been drawn anew, without the dialog that had it. */
export function dispatchBrowseFocusContent() {
  requestAnimationFrame(() => sendAppEvent('qelvo:focus-browse-content'));
}
