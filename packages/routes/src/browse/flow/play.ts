import { buildCatchupReference, buildRemoteReference } from '../../references/builders';
import { mergeReferenceWithBestSavedHistory } from '../../references/history';
import type { BrowseCore, BrowseFlow } from '../contracts';
import { reportFailure, showError } from '../reportFailure';
import { selectOpenedPlaylist } from '../selectors';

export type PlayActions = Pick<
  BrowseFlow,
  'buildReference' | 'handlePlayReference' | 'handlePlayChannel' | 'handlePlayProgram'
>;

export function createPlayActions(core: BrowseCore): PlayActions {
  const { input, gate, playlists, saved } = core;

  /**
   * Returns the item's provider and playlist, which the history stores. An item that was copied into a
   * favourite playlist has no provider, so its `providerId` is empty.
   */
  function resolveOrigin({ playlistId, providerId }: Parameters<PlayActions['buildReference']>[0]) {
    const { playlistsById } = playlists.state.get();
    const playlist = playlistId ? playlistsById.get(playlistId) : selectOpenedPlaylist(core);
    return { providerId: providerId ?? '', playlist: playlist ?? { id: playlistId ?? '', name: '' } };
  }

  const buildReference: PlayActions['buildReference'] = (item, episode) =>
    mergeReferenceWithBestSavedHistory(
      buildRemoteReference({ ...resolveOrigin(item), routeType: input.get().routeType, item, episode }),
      saved.state.get().history,
    );

  const handlePlayReference: PlayActions['handlePlayReference'] = async (reference, intent) => {
    if (!reference.playbackUrl) return showError(input, 'tv.playback.error.unavailable');
    try {
      await gate.handleGuardedPlayReference(
        mergeReferenceWithBestSavedHistory(reference, saved.state.get().history),
        intent,
      );
    } catch (error) {
      reportFailure(input, '[browse] not played', error);
    }
  };

  return {
    buildReference,
    handlePlayReference,
    handlePlayChannel: (channel) => handlePlayReference(buildReference(channel)),
    handlePlayProgram: (asset, guide) =>
      handlePlayReference(
        buildCatchupReference({ ...resolveOrigin(asset), asset, guide }) ?? buildReference(asset),
      ),
  };
}
