import { useStore } from '@qelvo/shell';
import { useBrowse } from '../useBrowse';
import type { DetailUiState } from './itemState';
import type { PlaylistUiState } from './playlistState';

export const useItemEdit = <Part>(select: (state: DetailUiState) => Part): Part =>
  useStore(useBrowse().edit.items.state, select);

export const usePlaylistEdit = <Part>(select: (state: PlaylistUiState) => Part): Part =>
  useStore(useBrowse().edit.playlists.state, select);
