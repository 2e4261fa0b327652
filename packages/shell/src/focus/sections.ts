import { shellClass } from '../contracts';
import type { SpatialSection } from './spatialNavigation';

export const headerSectionId = 'app-shell-header';
export const sidebarSectionId = 'app-shell-sidebar';
export const contentSectionId = 'app-shell-content';
export const playbackSectionId = 'app-shell-playback';
export const playbackSheetSectionId = 'app-shell-playback-sheet';

const marked = '[data-sn-focusable="true"]:not([disabled])';

const controls = ['button', 'input', 'textarea', 'select', '[data-sn-focusable="true"]'];

/** Selects the controls that can take the focus, in a screen and in the dialogs above it. */
export const contentSelector = [shellClass.content, shellClass.modalOverlay, shellClass.providerOverlay]
  .flatMap((area) => controls.map((control) => `.${area} ${control}:not([disabled])`))
  .join(', ');

/** The player's play button. */
export const playbackPrimarySelector = `.app-playback .app-playback__control-play${marked}`;

const sidebar = '.desktop-sidebar';

/** An element belongs to the first section whose `selector` matches it. */
export const spatialSections: readonly SpatialSection[] = [
  {
    id: headerSectionId,
    // Also matches the screen's elements with `data-sn-focusable`, so that arrow keys lead from the screen to
    // its header and back.
    selector: marked,
    remembers: `.${shellClass.header} *`,
    defaultElement: `.${shellClass.header} *`,
    enterTo: 'last-focused',
    leaveFor: { down: 'stay', left: sidebarSectionId },
  },
  {
    id: sidebarSectionId,
    selector: `${sidebar} button, ${sidebar} input`,
    defaultElement: `${sidebar} [aria-current="page"], ${sidebar} .is-active`,
    enterTo: 'default-element',
    selfOnly: true,
    straightOnly: true,
  },
  {
    id: contentSectionId,
    selector: contentSelector,
    enterTo: 'default-element',
    straightOnly: true,
    rememberSource: true,
    leaveFor: { left: sidebarSectionId, up: headerSectionId, down: 'stay', right: 'stay' },
  },
  {
    id: playbackSectionId,
    selector: '.app-playback [data-sn-focusable="true"]',
    defaultElement: playbackPrimarySelector,
    enterTo: 'default-element',
    selfOnly: true,
    rememberSource: true,
    disabled: true,
  },
  {
    id: playbackSheetSectionId,
    selector: '.app-playback__overlay-panel [data-sn-focusable="true"]',
    enterTo: 'default-element',
    selfOnly: true,
    disabled: true,
  },
];
