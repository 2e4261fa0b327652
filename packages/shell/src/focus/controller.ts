import { shellClass } from '../contracts';
import { onAppEvent } from '../events';
import { listFocusable } from './focusable';
import type { Direction } from './geometry';
import {
  contentSectionId,
  headerSectionId,
  playbackPrimarySelector,
  playbackSectionId,
  playbackSheetSectionId,
  sidebarSectionId,
  spatialSections,
} from './sections';
import { createSpatialNavigation } from './spatialNavigation';

/** Moves the focus among the regions of the shell. Methods return true if the focus has moved. */
export interface AppSpatialNavigationController {
  /** Answers the arrow keys until the returned function is called. */
  init(): () => void;
  focusSidebar(): boolean;
  focusHeader(): boolean;
  focusContent(): boolean;
  focusPlayback(): boolean;
  setPlaybackActive(active: boolean): void;
  setPlaybackSheetActive(active: boolean): void;
  move(direction: Direction): boolean;
  pause(): void;
  resume(): void;
}

/** Returns where arrow keys may move the focus: in the topmost dialog, or else in the whole document. */
function getFocusScope(): Document | Element {
  const overlays = document.querySelectorAll(`.${shellClass.modalOverlay}, .${shellClass.providerOverlay}`);
  return overlays[overlays.length - 1] ?? document;
}

export function createAppSpatialNavigationController(): AppSpatialNavigationController {
  const navigation = createSpatialNavigation({
    sections: spatialSections,
    defaultSection: sidebarSectionId,
    getScope: getFocusScope,
    page: `.${shellClass.content}`,
  });
  let isPlaybackActive = false;
  let isSheetActive = false;

  const focusControls = () =>
    navigation.focus(playbackPrimarySelector) || navigation.enter(playbackSectionId);
  const updateSections = () => {
    navigation.setDisabled(playbackSectionId, !isPlaybackActive || isSheetActive);
    navigation.setDisabled(playbackSheetSectionId, !isSheetActive);
  };

  return {
    init() {
      const stop = navigation.start();
      const unbind = onAppEvent('qelvo:focus-header', () => navigation.enter(headerSectionId));
      return () => {
        unbind();
        stop();
      };
    },
    focusSidebar: () => navigation.enter(sidebarSectionId),
    focusHeader: () => navigation.enter(headerSectionId),
    focusContent: () => navigation.enter(contentSectionId),
    focusPlayback: focusControls,
    setPlaybackActive(active) {
      isPlaybackActive = active;
      updateSections();
      if (active && !isSheetActive) focusControls();
    },
    setPlaybackSheetActive(active) {
      isSheetActive = active;
      updateSections();
      if (active) navigation.enter(playbackSheetSectionId);
      else if (isPlaybackActive) focusControls();
    },
    move: navigation.move,
    pause: navigation.pause,
    resume: navigation.resume,
  };
}

/** Returns the elements that match `selector` and can take the focus, in the order of the document. */
export function resolveFocusableNodes(selector: string): HTMLElement[] {
  return listFocusable(globalThis.document, selector);
}
