import type { Asset, SavedReference, Series } from '@qelvo/library';
import type { ParentalControlState } from '../contracts';
import { createStore } from '../store';
import {
  getDefaultParentalControlState,
  readParentalControlState,
  verifyParentalControlPin,
  watchParentalControlState,
} from './controlState';
import {
  isAnyLocked,
  isCatalogItemProtected,
  isPlaylistProtectedById,
  isReferenceProtected,
} from './protection';

/**
 * For this time after an unlock, one other screen may open the same playlist without the PIN. For example, a
 * playlist that is chosen in Favorites opens in Live TV.
 */
const pendingPlaylistUnlockScopeTtlMs = 4000;
/**
 * For this time after a wrong or cancelled PIN, access is refused without asking again. Otherwise, each part
 * of a screen that needs the PIN would ask for it.
 */
const playlistPinCancelSuppressionWindowMs = 800;
const globalPinCancelSuppressionScopeId = '';

let handOver: { readonly playlistId: string; readonly expiresAtMs: number } | null = null;

/**
 * Returns true if another screen has just unlocked the playlist. Each unlock counts for only one such call.
 */
function consumePendingPlaylistUnlockScope(playlistId: string) {
  if (handOver && handOver.expiresAtMs <= Date.now()) handOver = null;
  if (!playlistId || handOver?.playlistId !== playlistId) return false;
  handOver = null;
  return true;
}

/**
 * Checks the parental lock for one screen, and asks for the PIN when it is needed. An unlocked playlist stays
 * unlocked while the screen shows it.
 */
export function createParentalAccess(requestPin: () => Promise<string | null>) {
  const state = createStore(getDefaultParentalControlState());
  const changes = createStore(0);
  const noteChange = () => changes.set(changes.get() + 1);
  const refusedUntilMs = new Map<string, number>();
  let activePlaylistId = globalPinCancelSuppressionScopeId;
  let isUnlocked = false;
  let pinCheck: Promise<boolean> | null = null;

  const isPlaylistScopeUnlocked = (playlistId: string | null) =>
    isUnlocked && playlistId === activePlaylistId;

  function unlock(playlistId: string) {
    refusedUntilMs.delete(playlistId);
    if (!playlistId) return;
    activePlaylistId = playlistId;
    isUnlocked = true;
    noteChange();
  }

  function enterPlaylist(playlistId: string) {
    if (playlistId === activePlaylistId) return;
    activePlaylistId = playlistId;
    isUnlocked = false;
    refusedUntilMs.clear();
    noteChange();
  }

  async function askForPin() {
    const { enabled } = await readParentalControlState();
    if (!enabled) return true;
    const pin = await requestPin();
    return pin !== null && verifyParentalControlPin(pin);
  }

  /** If several parts of the screen need the PIN at the same time, it is asked for only once. */
  function requestPinUnlock() {
    pinCheck ??= askForPin().finally(() => {
      pinCheck = null;
    });
    return pinCheck;
  }

  async function ensureProtectedAccess(isProtected: boolean, playlistId: string) {
    if (consumePendingPlaylistUnlockScope(playlistId)) {
      unlock(playlistId);
      return true;
    }
    if (!isProtected || isPlaylistScopeUnlocked(playlistId)) return true;
    if ((refusedUntilMs.get(playlistId) ?? 0) > Date.now()) return false;
    if (!(await requestPinUnlock())) {
      refusedUntilMs.set(playlistId, Date.now() + playlistPinCancelSuppressionWindowMs);
      return false;
    }
    unlock(playlistId);
    handOver = playlistId ? { playlistId, expiresAtMs: Date.now() + pendingPlaylistUnlockScopeTtlMs } : null;
    return true;
  }

  return {
    state,
    /** This number grows whenever something may have been locked or unlocked. */
    changes,
    isEnabled: () => state.get().enabled,
    isPlaylistScopeUnlocked,

    async ensurePlaylistAccess(playlistId: string) {
      return ensureProtectedAccess(await isPlaylistProtectedById(playlistId), playlistId);
    },
    async ensureItemAccess(item: Asset | Series) {
      if (isPlaylistScopeUnlocked(item.playlistId)) return true;
      return ensureProtectedAccess(await isCatalogItemProtected(item), item.playlistId || activePlaylistId);
    },
    /** Also returns false if the person leaves the page during the check, so that nothing starts to play. */
    async ensureReferenceAccess(reference: SavedReference) {
      const { hash } = window.location;
      const playlistId = reference.playlistId || (reference.kind === 'playlist' ? reference.id : null);
      if (isPlaylistScopeUnlocked(playlistId)) return true;
      const isProtected = await isReferenceProtected(reference);
      const isAllowed = await ensureProtectedAccess(isProtected, playlistId || activePlaylistId);
      return isAllowed && window.location.hash === hash;
    },

    /**
     * Asks for the PIN even if the open playlist is unlocked. For actions with lasting effects, such as
     * deleting.
     */
    ensurePinAccess: requestPinUnlock,
    /**
     * Asks for the PIN before playlists are copied or deleted, if one of them is locked. Unlocks nothing.
     */
    mayGiveAway: async (playlistIds: readonly string[]) =>
      !(await isAnyLocked(playlistIds)) || requestPinUnlock(),

    /** Call this when the screen has opened or closed a playlist. */
    setActivePlaylistScope(playlistId: string | null) {
      const next = playlistId || globalPinCancelSuppressionScopeId;
      enterPlaylist(next);
      if (consumePendingPlaylistUnlockScope(next)) unlock(next);
    },

    /** Follows changes of the parental lock until the returned function is called. */
    start() {
      let isStopped = false;
      const follow = (next: ParentalControlState) => {
        if (isStopped) return;
        state.set(next);
        noteChange();
        if (next.enabled) return;
        enterPlaylist(globalPinCancelSuppressionScopeId);
        refusedUntilMs.clear();
        handOver = null;
      };
      void readParentalControlState().then(follow);
      const unwatch = watchParentalControlState(follow);
      return () => {
        isStopped = true;
        unwatch();
      };
    },
  };
}
