import type { PlaybackSession } from '@qelvo/playback';
import { onAppEvent, sendAppEvent } from '../events';
import { shouldSuppressRapidBackAfterEpgClose } from '../keys/backRules';
import type { Navigator } from '../routing/navigator';
import { isBrowseAppRoute } from '../routing/routeRules';
import type { Store } from '../store';
import type { AppSpatialNavigationController } from './controller';
import { createRetries } from './retries';
import {
  focusBrowseContentDomTarget,
  focusLiveEpgDomTarget,
  isContentFocusTarget,
  isSidebarFocusTarget,
} from './targets';
import { defaultTimingProfile } from './timingProfile';

/** For this time after a request to focus the sidebar, a screen can't take the focus from it. */
const sidebarRetentionMs = 900;

export interface FocusAreas {
  start(): () => void;
  /** Moves the focus into the screen, or into its header when the screen has nothing to focus. */
  focusContent(): void;
  /** Moves the focus out of a search box into the screen, or else to the next control below the box. */
  leaveField(field: HTMLElement): void;
  closeFullGuide(): void;
  /**
   * Call this when Back is pressed. If Back closed the full guide a moment ago, this returns true, and the
   * caller must ignore the new press.
   */
  absorbRapidBack(): boolean;
  restoreAfterPlayback(): void;
}

/** Keeps track of whether the sidebar or the screen has the focus, and moves the focus between them. */
export function createFocusAreas(options: {
  readonly navigator: Navigator;
  readonly spatial: AppSpatialNavigationController;
  readonly session: Store<PlaybackSession | null>;
}): FocusAreas {
  const { navigator, spatial, session } = options;
  const retries = createRetries(defaultTimingProfile.restoreFocusRetryDelaysMs);
  let sidebarKeepsFocusUntilMs = 0;
  let fullGuideClosedAtMs = Number.NEGATIVE_INFINITY;

  const getState = () => navigator.state.get();

  function updateArrowOwner() {
    const { screen, focusArea } = getState();
    // The browse screens and Favorites handle the arrow keys in their lists themselves.
    const isList = isBrowseAppRoute(screen) || screen === 'favorites';
    if (!session.get() && isList && focusArea === 'content') spatial.pause();
    else spatial.resume();
  }

  let lastScreen = getState().screen;
  function followRoute() {
    const { screen } = getState();
    if (screen !== lastScreen) retries.cancel();
    lastScreen = screen;
    updateArrowOwner();
  }

  function focusSidebar() {
    sidebarKeepsFocusUntilMs = Date.now() + sidebarRetentionMs;
    navigator.update({ focusArea: 'sidebar' });
    spatial.focusSidebar();
  }

  function followFocus({ target }: FocusEvent) {
    if (isSidebarFocusTarget(target)) navigator.update({ focusArea: 'sidebar' });
    if (!isContentFocusTarget(target)) return;
    if (Date.now() < sidebarKeepsFocusUntilMs) setTimeout(spatial.focusSidebar);
    else navigator.update({ focusArea: 'content' });
  }

  /** Lets the screen take the focus from the sidebar again. Called at each key press and click. */
  const releaseSidebar = () => {
    sidebarKeepsFocusUntilMs = 0;
  };

  let wasPlaying = false;
  /** The element that had the focus when the player opened, or null. */
  let opener: Element | null = null;
  function followPlayback() {
    const isPlaying = session.get() !== null;
    updateArrowOwner();
    if (isPlaying === wasPlaying) return;
    wasPlaying = isPlaying;
    if (isPlaying) opener = document.activeElement;
    spatial.setPlaybackActive(isPlaying);
    if (isPlaying) setTimeout(spatial.focusPlayback);
  }

  /** Tries several times to focus something in the screen, in case its list isn't drawn yet. */
  function restoreFocus(takeFocus: () => boolean) {
    retries.schedule(() => {
      navigator.update({ focusArea: 'content' });
      if (takeFocus()) return true;
      sendAppEvent('qelvo:focus-browse-content');
      return false;
    });
  }

  function focusContent() {
    sendAppEvent('qelvo:focus-browse-content');
    if (!isContentFocusTarget(document.activeElement) && !spatial.focusContent()) spatial.focusHeader();
  }

  function closeFullGuide() {
    fullGuideClosedAtMs = Date.now();
    navigator.update({ isFullEpgMode: false });
    restoreFocus(() => focusBrowseContentDomTarget() || spatial.focusContent());
  }

  return {
    start() {
      const listeners = new AbortController();
      window.addEventListener('focusin', followFocus, listeners);
      window.addEventListener('keydown', releaseSidebar, { capture: true, signal: listeners.signal });
      window.addEventListener('pointerdown', releaseSidebar, { capture: true, signal: listeners.signal });
      const releases = [
        () => listeners.abort(),
        navigator.state.subscribe(followRoute),
        session.subscribe(followPlayback),
        onAppEvent('qelvo:focus-sidebar', focusSidebar),
        onAppEvent('qelvo:epg-close-request', closeFullGuide),
        onAppEvent('qelvo:playback-sheet-state', (detail) =>
          spatial.setPlaybackSheetActive(detail?.open === true),
        ),
        retries.cancel,
      ];
      updateArrowOwner();
      return () => {
        for (const release of releases) release();
      };
    },

    focusContent,
    leaveField(field) {
      field.blur();
      focusContent();
      if (document.activeElement === document.body) spatial.move('down');
    },

    closeFullGuide,
    absorbRapidBack() {
      if (!shouldSuppressRapidBackAfterEpgClose(Date.now(), fullGuideClosedAtMs)) return false;
      fullGuideClosedAtMs = Number.NEGATIVE_INFINITY;
      navigator.update({ focusArea: 'content' });
      sendAppEvent('qelvo:focus-browse-content');
      return true;
    },

    restoreAfterPlayback() {
      if (getState().isFullEpgMode) return restoreFocus(focusLiveEpgDomTarget);
      // The screen was hidden behind the player. It can take the focus only after it is visible again.
      setTimeout(() => {
        sendAppEvent('qelvo:focus-browse-content');
        if (document.activeElement === document.body && opener instanceof HTMLElement) opener.focus();
        opener = null;
      });
    },
  };
}
