import type { Translator } from '@qelvo/i18n';
import { sendAppEvent } from '../events';
import { SceneHeader } from '../header/SceneHeader';
import { pressBack } from '../keys/shellKeys';
import type { PlaylistManagement } from '../playlists/usePlaylistManagement';
import { getRouteLabelKey } from '../routing/routeLabels';
import { isBrowseAppRoute } from '../routing/routeRules';
import { useStore } from '../store';
import type { Shell } from './createShell';
import { useDetailBatchState } from './useDetailBatchState';
import { useSceneTitle } from './useSceneTitle';

interface ShellHeaderProps {
  readonly shell: Shell;
  readonly playlists: PlaylistManagement;
  readonly t: Translator;
}

export function ShellHeader({ shell, playlists, t }: ShellHeaderProps) {
  const { navigator } = shell;
  const state = useStore(navigator.state, (current) => current);
  const { screen, openedPlaylistId, awaitedPlaylistId, listSearch } = state;
  const title = useSceneTitle(openedPlaylistId ?? awaitedPlaylistId, t(getRouteLabelKey(screen)));
  const detailBatch = useDetailBatchState();
  const hasOpenedPlaylist = isBrowseAppRoute(screen) && openedPlaylistId !== null;

  return (
    <SceneHeader
      screen={screen}
      title={title}
      t={t}
      onBack={pressBack}
      onToggleEpg={
        screen === 'live' && hasOpenedPlaylist ? () => navigator.update({ isFullEpgMode: true }) : undefined
      }
      // Favorites shows playlists of all types, so the type of a new playlist wouldn't be known.
      onCreatePlaylist={screen === 'favorites' ? undefined : playlists.requestCreate}
      viewMode={playlists.viewMode}
      onViewModeChange={playlists.setViewMode}
      editMode={playlists.editMode}
      onEditModeChange={playlists.setEditMode}
      batchSelectionCount={playlists.batchSelectionCount}
      onDeleteRequest={playlists.requestDelete}
      onEditRequest={playlists.requestEdit}
      onCopyToFavoritesRequest={playlists.requestCopyToFavorites}
      searchQuery={listSearch}
      onSearchQueryChange={(text) => navigator.update({ listSearch: text })}
      showViewActions={screen === 'favorites' || (isBrowseAppRoute(screen) && !hasOpenedPlaylist)}
      showViewToggle={(screen === 'movies' || screen === 'series') && hasOpenedPlaylist}
      hasOpenedPlaylist={hasOpenedPlaylist}
      detailBatchEditActive={detailBatch.active}
      detailBatchSelectionCount={detailBatch.selectionCount}
      suppressBrowseActions={
        awaitedPlaylistId !== null || (screen === 'series' && state.route.isEpisodes === true)
      }
      onClearHistoryRequest={
        screen === 'history' ? () => sendAppEvent('qelvo:history-clear-request') : undefined
      }
    />
  );
}
