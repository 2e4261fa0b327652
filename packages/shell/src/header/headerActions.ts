/*
 * Decides which buttons a screen's header offers, in which order, and what each one does. The
 * resolver first reduces the props to a few flags about the screen and the selection, then offers
 * each action under a condition built from them. Running an action either calls a callback from
 * the props or sends an app event for other parts of the shell to handle. Nothing is stored here,
 * so the list must be resolved again whenever the props change.
 */
import type { Translator } from '@qelvo/i18n';
import type { ScreenName } from '../contracts';
import { sendAppEvent } from '../events';
import type { IconName } from '../icons/shapes';

export type ViewMode = 'list' | 'grid';

export interface SceneHeaderProps {
  readonly screen: ScreenName;
  readonly title: string;
  readonly t: Translator;
  readonly onBack: () => void;
  /** Opens the full programme guide. When this is absent, the header has no button for it. */
  readonly onToggleEpg?: () => void;
  readonly onCreatePlaylist?: () => void;
  readonly viewMode: ViewMode;
  readonly onViewModeChange: (mode: ViewMode) => void;
  /** True while playlists are being selected. */
  readonly editMode: boolean;
  readonly onEditModeChange: (on: boolean) => void;
  /**
   * Counts as 0 when absent, like the count for items of the opened playlist.
   */
  readonly batchSelectionCount?: number;
  readonly onDeleteRequest: () => void;
  readonly onEditRequest: () => void;
  readonly onCopyToFavoritesRequest: () => void;
  readonly searchQuery?: string;
  readonly onSearchQueryChange: (text: string) => void;
  /** True while the screen shows its list of playlists. */
  readonly showViewActions: boolean;
  readonly showViewToggle: boolean;
  readonly hasOpenedPlaylist: boolean;
  /** True while items of the opened playlist are being selected. */
  readonly detailBatchEditActive: boolean;
  readonly detailBatchSelectionCount?: number;
  /**
   * Removes all browse actions and the search box, even on a browse screen with an opened
   * playlist.
   */
  readonly suppressBrowseActions: boolean;
  readonly onClearHistoryRequest?: () => void;
}

export interface HeaderAction {
  readonly id: string;
  readonly label: string;
  readonly face: IconName | 'EPG';
  readonly isDanger?: boolean;
  /** For a button that turns a selection mode on and off: true while this mode is on. */
  readonly isActive?: boolean;
  /** True if the button has nothing to act on. It is still shown and can take the focus. */
  readonly isInactive?: boolean;
  readonly run: () => void;
}

/**
 * Screens outside this list get no search box and at most the button that clears the history.
 */
const browseRoutes: readonly ScreenName[] = ['live', 'movies', 'series', 'favorites'];

/** Returns the header's actions for this screen, in display order, and whether it has a search box. */
export function resolveHeaderActions(props: SceneHeaderProps) {
  const { screen, t, viewMode, editMode, batchSelectionCount = 0, detailBatchSelectionCount = 0 } = props;
  const canBrowse = browseRoutes.includes(screen) && !props.suppressBrowseActions;
  // Favorites never count as an opened playlist, even if hasOpenedPlaylist is true.
  const inPlaylist = canBrowse && screen !== 'favorites' && props.hasOpenedPlaylist;
  const selectsItems = inPlaylist && props.detailBatchEditActive;
  // If both selection modes are on, selecting items wins, so the buttons of the two modes never
  // mix.
  const selectsPlaylists = canBrowse && editMode && !selectsItems;
  // While this is true, the view toggle, the guide, the create button and the search box are
  // hidden.
  const isSelecting = selectsItems || (selectsPlaylists && props.showViewActions);
  const actions: HeaderAction[] = [];
  // The order of the calls is the display order. Each action object is built even if it isn't
  // shown, so effects belong in run and not in the other fields.
  const offer = (isShown: boolean, action: HeaderAction) => {
    if (isShown) actions.push(action);
  };

  offer(screen === 'history' && props.onClearHistoryRequest !== undefined, {
    id: 'header-history-clear',
    label: 'Clear history',
    face: 'trash',
    isDanger: true,
    run: () => props.onClearHistoryRequest?.(),
  });
  // The history button, if offered, is already in the list. Everything below can rely on a browse
  // screen.
  if (!canBrowse) return { actions, hasSearch: false };

  // The button shows the view it leads to: in the grid it has the list's face and label.
  const otherView = viewMode === 'grid' ? 'list' : 'grid';
  offer(props.showViewToggle && !isSelecting, {
    id: 'header-toggle',
    label: t(`tv.shell.header.action.toggleView.${otherView}`),
    face: otherView,
    run: () => props.onViewModeChange(otherView),
  });
  offer(inPlaylist && screen !== 'live' && !editMode && !selectsItems, {
    id: 'header-detail-sort',
    label: t('tv.browse.detail.action.sort'),
    face: 'sort',
    run: () => sendAppEvent('qelvo:open-detail-sort-modal'),
  });
  offer(inPlaylist && !editMode && !selectsItems, {
    id: 'header-detail-refresh',
    label: t('tv.browse.detail.action.refreshList'),
    face: 'refresh',
    run: () => sendAppEvent('qelvo:open-detail-refresh-confirm'),
  });
  // Stays visible during the selection, because the same button also ends it.
  offer(inPlaylist, {
    id: 'header-detail-batch-mode',
    label: t('tv.browse.detail.batch.action.editMode'),
    face: 'edit',
    isActive: selectsItems,
    run: () => {
      sendAppEvent('qelvo:toggle-detail-batch-edit-mode');
      // selectsItems is the value from when the list was resolved, so true means that this press
      // ends the mode.
      if (selectsItems) keepFocusInHeader();
    },
  });
  // With nothing selected, this button and the next are shown as inactive. run doesn't check that
  // itself, so whoever calls it must.
  offer(selectsItems, {
    id: 'header-detail-batch-favorites',
    label: t('tv.browse.detail.batch.action.addToFavorites'),
    face: 'favorites',
    isInactive: detailBatchSelectionCount <= 0,
    run: () => sendAppEvent('qelvo:detail-batch-add-to-favorites'),
  });
  offer(selectsItems, {
    id: 'header-detail-batch-delete',
    label: t('tv.browse.detail.batch.action.deleteSelected'),
    face: 'trash',
    isDanger: true,
    isInactive: detailBatchSelectionCount <= 0,
    run: () => sendAppEvent('qelvo:detail-batch-delete-request'),
  });
  offer(props.showViewActions && !selectsItems, {
    id: 'header-edit',
    label: t('tv.shell.header.action.editMode'),
    face: 'edit',
    isActive: editMode,
    run: () => {
      props.onEditModeChange(!editMode);
      if (editMode) keepFocusInHeader();
    },
  });
  // Only one playlist can be edited at a time: the button is inactive with 0 or 2 chosen and
  // active with 1.
  offer(selectsPlaylists, {
    id: 'header-edit-selected',
    label: t('tv.browse.playlistSelection.action.editSelected'),
    face: 'gear',
    isInactive: batchSelectionCount !== 1,
    run: () => props.onEditRequest(),
  });
  // Unlike the edit button, this one is left out while nothing is chosen. On the favorites screen
  // it would copy favorites to themselves, so it is left out there too.
  offer(selectsPlaylists && batchSelectionCount !== 0 && screen !== 'favorites', {
    id: 'header-playlist-batch-favorites',
    label: t('tv.browse.playlistSelection.action.copyToFavorites'),
    face: 'favorites',
    run: () => props.onCopyToFavoritesRequest(),
  });
  offer(selectsPlaylists && batchSelectionCount !== 0, {
    id: 'header-trash',
    label: t('tv.browse.playlistSelection.action.deleteSelected'),
    face: 'trash',
    isDanger: true,
    run: () => props.onDeleteRequest(),
  });
  // The screen isn't checked here. Passing the callback is what makes the guide available.
  offer(props.onToggleEpg !== undefined && !isSelecting, {
    id: 'header-epg',
    label: t('tv.shell.header.action.tvGuide'),
    face: 'EPG',
    run: () => props.onToggleEpg?.(),
  });
  offer(props.onCreatePlaylist !== undefined && !inPlaylist && !isSelecting, {
    id: 'header-plus',
    label: t('tv.browse.playlistSelection.action.createPlaylist'),
    face: 'plus',
    run: () => props.onCreatePlaylist?.(),
  });
  return { actions, hasSearch: !isSelecting };
}

/** Focuses the header after a selection has ended, because the focused button may have disappeared. */
const keepFocusInHeader = () => setTimeout(() => sendAppEvent('qelvo:focus-header'), 0);
