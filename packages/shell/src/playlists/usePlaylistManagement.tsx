import type { Translator } from '@qelvo/i18n';
import { type ReactNode, useEffect, useRef, useState } from 'react';
import type { ScreenName } from '../contracts';
import type { ViewMode } from '../header/headerActions';
import { useStore } from '../store';
import { PlaylistDialogs } from './PlaylistDialogs';
import { createPlaylistActions } from './playlistActions';
import { reportFailedEdit } from './reportFailedEdit';

/** The actions on playlists that the header and the browse screens use. */
export interface PlaylistManagement {
  readonly viewMode: ViewMode;
  setViewMode(mode: ViewMode): void;
  readonly editMode: boolean;
  setEditMode(on: boolean): void;
  readonly batchSelectionCount: number;
  setSelectedBatchPlaylistIds(playlistIds: readonly string[]): void;
  /** Opens the dialog that creates a favourite playlist. */
  requestCreate(): void;
  requestDelete(): void;
  requestEdit(): void;
  requestEditById(playlistId: string): void;
  requestCopyToFavorites(): void;
  /** The open dialog, or null if none is open. The caller must always render this. */
  readonly dialogs: ReactNode;
}

export function usePlaylistManagement(screen: ScreenName, t: Translator): PlaylistManagement {
  const translate = useRef(t);
  useEffect(() => {
    translate.current = t;
  }, [t]);
  const [actions] = useState(() =>
    createPlaylistActions((error) => reportFailedEdit(error, translate.current)),
  );
  const { viewMode, editMode, selectedIds, dialog } = useStore(actions.state, (current) => current);
  useEffect(() => {
    void actions.enterScreen(screen);
  }, [actions, screen]);

  return {
    ...actions,
    viewMode,
    editMode,
    batchSelectionCount: selectedIds.length,
    dialogs: dialog && <PlaylistDialogs dialog={dialog} actions={actions} t={t} />,
  };
}
