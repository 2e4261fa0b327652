import { createStore, isCatalogItemProtected, useParentalAccess } from '@qelvo/shell';
import type { BrowseCore, BrowseGate, BrowseInput, Unit } from '../contracts';

export type BrowseAccess = Pick<
  ReturnType<typeof useParentalAccess>,
  | 'changes'
  | 'isEnabled'
  | 'isPlaylistScopeUnlocked'
  | 'setActivePlaylistScope'
  | 'ensurePlaylistAccess'
  | 'ensureItemAccess'
  | 'ensureReferenceAccess'
  | 'mayGiveAway'
>;

/**
 * `access` is the parental lock. `pinPrompt` is the PIN dialog or null, and the screen must always render it.
 */
export function useBrowseAccess(t: BrowseInput['t']) {
  const { modal, ...access } = useParentalAccess(t);
  return { access: access satisfies BrowseAccess, pinPrompt: modal };
}

export function createGate(
  access: BrowseAccess,
  { input, playlists, place }: Pick<BrowseCore, 'input' | 'playlists' | 'place'>,
): BrowseGate & Pick<Unit<number>, 'follow'> {
  const revision = createStore(0);
  const noteLockChange = () => revision.set(revision.get() + 1);
  let scope: string | null = null;
  let seenChanges = access.changes.get();

  return {
    revision,
    noteLockChange,
    isParentalControlEnabled: access.isEnabled,
    mayOpenPlaylist: access.ensurePlaylistAccess,
    mayOpenItem: access.ensureItemAccess,
    mayGiveAway: access.mayGiveAway,

    async handleGuardedPlayReference(reference, intent) {
      if (await access.ensureReferenceAccess(reference)) input.get().onPlayReference(reference, intent);
    },

    isPassiveLoadBlockedForItem(item) {
      if (!item || !access.isEnabled()) return false;
      const playlistId = item.playlistId ?? place.state.get().openedPlaylistId;
      if (access.isPlaylistScopeUnlocked(playlistId)) return false;
      return (
        item.isProtected || playlists.state.get().playlistsById.get(playlistId ?? '')?.isProtected === true
      );
    },

    mayPreview: async (channel) =>
      !access.isEnabled() ||
      access.isPlaylistScopeUnlocked(channel.playlistId) ||
      !(await isCatalogItemProtected(channel)),

    follow() {
      // A playlist that was unlocked with the PIN stays unlocked only while it is open.
      const { openedPlaylistId } = place.state.get();
      if (openedPlaylistId !== scope) access.setActivePlaylistScope(openedPlaylistId);
      scope = openedPlaylistId;
      if (access.changes.get() !== seenChanges) noteLockChange();
      seenChanges = access.changes.get();
    },
  };
}
