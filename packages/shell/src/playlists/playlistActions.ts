import {
  appLibraryDatabase,
  appStorageAdapter,
  type ContentType,
  type Playlist,
  appLibraryWrites as writes,
} from '@qelvo/library';
import type { ScreenName } from '../contracts';
import { sendAppEvent } from '../events';
import type { ViewMode } from '../header/headerActions';
import type { createParentalAccess } from '../parental/accessGate';
import { isParentalControlEnabled } from '../parental/controlState';
import { createStore, updateStore } from '../store';
import type { PlaylistChanges } from './EditPlaylistModal';

type PlaylistIds = readonly string[];

/** The playlist dialog that is open. There is only one at a time. */
export type PlaylistDialog =
  | { readonly kind: 'delete' | 'batch'; readonly ids: PlaylistIds }
  | { readonly kind: 'edit'; readonly playlist: Playlist }
  | { readonly kind: 'create'; readonly type: ContentType };

interface PlaylistManagementState {
  readonly viewMode: ViewMode;
  readonly editMode: boolean;
  readonly selectedIds: PlaylistIds;
  readonly dialog: PlaylistDialog | null;
}

type Access = Pick<ReturnType<typeof createParentalAccess>, 'mayGiveAway' | 'ensurePinAccess'>;

const contentTypes: Partial<Record<ScreenName, ContentType>> = {
  live: 'live',
  movies: 'movie',
  series: 'serie',
};
const desktopViewPreferenceStorageKey = (screen: ScreenName) => `qelvo.desktop.view-mode.${screen}`;
const hasViewModes = (screen: ScreenName) => screen === 'movies' || screen === 'series';

type Change = 'create' | 'edit' | 'delete' | 'protection';

/** The actions that the header, the lists and the dialogs offer for the playlists of the visible screen. */
export function createPlaylistActions(onFailure: (error: unknown) => void) {
  const state = createStore<PlaylistManagementState>({
    viewMode: 'list',
    editMode: false,
    selectedIds: [],
    dialog: null,
  });
  const update = (changes: Partial<PlaylistManagementState>) => updateStore(state, changes);
  const closeDialog = () => update({ dialog: null });
  let screen: ScreenName = 'history';
  const busyDialogs = new Set<PlaylistDialog | null>();

  /**
   * Runs an action. Does nothing while another action of the same dialog is running, so that a double press
   * can't copy a playlist twice.
   */
  async function run(change: Change, action: () => Promise<unknown>) {
    const { dialog } = state.get();
    if (busyDialogs.has(dialog)) return;
    busyDialogs.add(dialog);
    const startScreen = screen;
    try {
      if ((await action()) === false) return;
      // While the action ran, the person may have opened another dialog, or selected playlists on another
      // screen.
      if (state.get().dialog === dialog) closeDialog();
      if (change !== 'edit' && screen === startScreen) update({ selectedIds: [] });
      sendAppEvent('qelvo:reload-playlists', { source: `playlist-management:${change}` });
    } catch (error) {
      onFailure(error);
    } finally {
      busyDialogs.delete(dialog);
    }
  }

  async function copyToFavorites(ids: PlaylistIds) {
    for (const id of ids) await writes.copyPlaylist(id);
  }

  async function requestEditById(playlistId: string) {
    const playlist = playlistId ? await appLibraryDatabase.playlists.getById(playlistId) : null;
    if (playlist) update({ dialog: { kind: 'edit', playlist } });
  }

  return {
    state,
    closeDialog,
    requestEditById,

    async enterScreen(next: ScreenName) {
      screen = next;
      update({ editMode: false, selectedIds: [], dialog: null });
      const stored = hasViewModes(next)
        ? await appStorageAdapter.getItem(desktopViewPreferenceStorageKey(next))
        : null;
      if (screen === next) update({ viewMode: stored === 'grid' ? 'grid' : 'list' });
    },
    setViewMode(viewMode: ViewMode) {
      update({ viewMode });
      if (hasViewModes(screen))
        void appStorageAdapter.setItem(desktopViewPreferenceStorageKey(screen), viewMode);
    },
    setEditMode: (editMode: boolean) => update({ editMode }),
    setSelectedBatchPlaylistIds: (selectedIds: PlaylistIds) => update({ selectedIds }),

    requestDelete: () => update({ dialog: { kind: 'delete', ids: state.get().selectedIds } }),
    requestEdit() {
      const [id, ...others] = state.get().selectedIds;
      if (id && others.length === 0) void requestEditById(id);
    },
    requestCreate() {
      const type = contentTypes[screen];
      if (type) update({ dialog: { kind: 'create', type } });
    },
    async requestCopyToFavorites() {
      const ids = state.get().selectedIds;
      if (ids.length === 0) return;
      if (await isParentalControlEnabled()) update({ dialog: { kind: 'batch', ids } });
      else await run('create', () => copyToFavorites(ids));
    },

    // Without the right PIN, an action resolves with false, and the dialog stays open.
    deletePlaylists: (ids: PlaylistIds, access: Access) =>
      run('delete', async () => {
        if (!(await access.mayGiveAway(ids))) return false;
        for (const id of ids) await writes.removePlaylist(id);
      }),
    addToFavorites: (ids: PlaylistIds, access: Access) =>
      run('create', async () => (await access.mayGiveAway(ids)) && copyToFavorites(ids)),
    lock: (ids: PlaylistIds) => run('protection', () => writes.lockPlaylists(ids, true)),
    unlock: (ids: PlaylistIds, access: Access) =>
      run('protection', async () => (await access.ensurePinAccess()) && writes.lockPlaylists(ids, false)),
    saveEdit: ({ id }: Playlist, changes: PlaylistChanges) =>
      run('edit', () => writes.patchPlaylist(id, changes)),
    saveNew: (playlist: Playlist) =>
      run('create', async () => {
        await writes.createPlaylist(playlist);
        sendAppEvent('qelvo:playlist-created', playlist);
      }),
  };
}

export type PlaylistActions = ReturnType<typeof createPlaylistActions>;
