import type { PlaybackSession } from '@qelvo/playback';
import type { PlatformBridge } from '../contracts';
import { sendAppEvent } from '../events';
import type { FocusAreas } from '../focus/focusAreas';
import { isSidebarFocusTarget, resolveSidebarRouteFromFocusableElement } from '../focus/targets';
import type { Navigator } from '../routing/navigator';
import { isBrowseAppRoute, isDetailRoute, resolveParentRoute } from '../routing/routeRules';
import type { Store } from '../store';
import { shouldHandleShellBackKey } from './backRules';
import {
  consumeModalKeyboardEvent,
  getKeyCode,
  hasActionModalOverlayOpen,
  isEditableElement,
  isExitKey,
  resolveDirectionFromKeyboard,
} from './keyMeanings';
import { resolveDesktopShortcut } from './shortcuts';

export interface ShellKeysOptions {
  readonly bridge: Pick<PlatformBridge, 'requestAppExit'>;
  readonly navigator: Navigator;
  readonly session: Store<PlaybackSession | null>;
  readonly focus: FocusAreas;
}

/**
 * Each press of Back closes one thing, the one that was opened last. If nothing is open, Back leaves the
 * screen. All ways to go back end here: the keys, the mouse's side button and the buttons "‹".
 */
function goBack({ navigator, focus }: ShellKeysOptions) {
  const { isFullEpgMode, listSearch, route } = navigator.state.get();
  if (isFullEpgMode) return focus.closeFullGuide();
  // The screen may have something open that no route names, such as a card that is being moved.
  if (sendAppEvent('qelvo:content-back-request')) return;
  // The page of a film or series covers the list and its search.
  if (listSearch && !isDetailRoute(route)) {
    navigator.update({ listSearch: '' });
    return void sendAppEvent('qelvo:focus-browse-content');
  }
  const { type } = route;
  const parent = resolveParentRoute(route);
  const isListOfPlaylists = parent.type === 'home' && (isBrowseAppRoute(type) || type === 'favorites');
  const isInSidebar = isSidebarFocusTarget(document.activeElement);
  // History is the start screen, which Back can't leave.
  if (type === 'history' || (isListOfPlaylists && !isInSidebar)) sendAppEvent('qelvo:focus-sidebar');
  else navigator.navigateTo(parent);
}

/** Answers the keys that no screen, dialog or player has taken. */
export function bindShellKeys(options: ShellKeysOptions): () => void {
  const { bridge, navigator, session, focus } = options;

  function handleKeyDown(event: KeyboardEvent) {
    const { key } = event;
    const keyCode = getKeyCode(event);
    const focused = document.activeElement;
    const isEditableTarget = isEditableElement(focused);
    const isBackKey = shouldHandleShellBackKey({ key, keyCode, isEditableTarget });

    if (isExitKey(key, keyCode)) {
      bridge.requestAppExit();
      return consumeModalKeyboardEvent(event);
    }
    if (session.get() || hasActionModalOverlayOpen() || event.defaultPrevented) return;
    if (isBackKey && focus.absorbRapidBack()) return consumeModalKeyboardEvent(event);

    if (isEditableTarget) {
      if (!isBackKey) return;
      event.preventDefault();
      return focus.leaveField(focused as HTMLElement);
    }

    const sidebarRoute = resolveSidebarRouteFromFocusableElement(focused);
    if (sidebarRoute && (key === 'Enter' || keyCode === 13)) {
      event.preventDefault();
      const { screen } = navigator.state.get();
      // If this browse screen is already shown, Enter does nothing. Opening it again would close its
      // playlist.
      if (sidebarRoute !== screen || !isBrowseAppRoute(screen)) navigator.navigateTo(sidebarRoute);
      return;
    }

    if (isBackKey) {
      event.preventDefault();
      return goBack(options);
    }

    const arrow = resolveDirectionFromKeyboard(event);
    const isLost = !focused || focused === document.body;
    if (arrow && (isLost || (arrow === 'right' && isSidebarFocusTarget(focused)))) {
      event.preventDefault();
      focus.focusContent();
    }
  }

  window.addEventListener('keydown', handleKeyDown);
  return () => window.removeEventListener('keydown', handleKeyDown);
}

/** Sends the Escape key to the page, for a shortcut or a button that means Back. */
export const pressBack = () =>
  window.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true, cancelable: true }));

const focusLater = (selector: string) =>
  setTimeout(() => document.querySelector<HTMLElement>(selector)?.focus());

/** The shortcuts work everywhere, even in text fields and dialogs, so this listener gets each key first. */
export function bindDesktopShortcuts(options: Pick<ShellKeysOptions, 'navigator' | 'session'>): () => void {
  const { navigator, session } = options;

  function handleKeyDown(event: KeyboardEvent) {
    const { screen } = navigator.state.get();
    const shortcut = resolveDesktopShortcut({
      key: event.key,
      metaKey: event.metaKey,
      ctrlKey: event.ctrlKey,
      altKey: event.altKey,
      isBrowseRoute: isBrowseAppRoute(screen),
    });
    if (!shortcut) return;
    event.preventDefault();
    if (shortcut === 'back') return void pressBack();
    // While the player is open, the search shortcuts do nothing, because the player covers the search boxes.
    if (session.get()) return;
    if (shortcut === 'global-search') {
      navigator.navigateTo('search');
      focusLater('.desktop-sidebar__search input');
    } else if (!hasActionModalOverlayOpen()) focusLater('.app-shell__desktop-route-search input');
  }

  window.addEventListener('keydown', handleKeyDown, { capture: true });
  return () => window.removeEventListener('keydown', handleKeyDown, { capture: true });
}
