/*
 * Shows the playlists as a list of cards, or a message if there are none. The view reads
 * playlists, selection and edit state from the stores and passes them to `CardList`.
 * `playlistRows` tells the list how a card looks, and `createPlaylistEvents` leads what happens on
 * the cards back to `flow` and `edit`.
 */
import type { Playlist } from '@qelvo/library';
import { sendAppEvent, TvIcon, useStore } from '@qelvo/shell';
import { useMemo } from 'react';
import { PlaylistListCard } from '../../cards/PlaylistCards';
import type { Browse } from '../createBrowse';
import { MoveHint } from '../edit/MoveHint';
import { usePlaylistEdit } from '../edit/useEdit';
import { scrollPlaylistRowIntoViewport } from '../focus/reveal';
import { useHeaderFocus } from '../focus/useHeaderFocus';
import { selectLoadState } from '../selectors';
import { useBrowse, useBrowseInput, useBrowseValue } from '../useBrowse';
import { CardList } from './list/CardList';
import type { CardContentProps, CardEvents, CardKind } from './list/contracts';

/**
 * `isChosen` has three values: null outside batch editing, otherwise whether the playlist is
 * chosen. That is why it is compared with both null and true.
 */
function PlaylistContent({ record, isChosen }: CardContentProps<Playlist>) {
  // A playlist that has no entry in `counts` shows 0.
  const itemCount = useStore(useBrowse().counts.state, (counts) => counts.get(record.id) ?? 0);
  return (
    <PlaylistListCard
      playlist={record}
      itemCount={itemCount}
      editMode={isChosen !== null}
      isSelectedForBatch={isChosen === true}
    />
  );
}

/**
 * Defined outside the component, because `CardBlock` compares `kind` by reference and would render
 * again for a new object.
 */
const playlistRows: CardKind<Playlist> = {
  listClass: 'app-shell__playlist-grid app-shell__playlist-grid--list',
  cardClass: 'app-shell__playlist-card tv-row',
  selectedClass: 'app-shell__playlist-card--selected',
  Content: PlaylistContent,
  dragType: 'text/qelvo-playlist',
  nearMargin: 0,
  endDistance: 0,
  reveal: scrollPlaylistRowIntoViewport,
};

const createPlaylistEvents = ({ flow, edit }: Browse): CardEvents => ({
  focus(id) {
    flow.applyPlaylistFocus(id);
    edit.playlists.focus(id);
  },
  claimsActivation: edit.playlists.claimsActivation,
  activate: (id) => void flow.openPlaylist(id),
  menu: edit.playlists.openLongPressMenu,
  pick: edit.playlists.pick,
  drop: edit.playlists.drop,
  // A move that was begun is cancelled before the focus goes to the sidebar.
  leave() {
    edit.playlists.reordering.cancelMove();
    sendAppEvent('qelvo:focus-sidebar');
  },
});

export function PlaylistSelectionView() {
  const browse = useBrowse();
  const t = useBrowseInput((input) => input.t);
  const playlists = useStore(browse.playlists.state, (state) => state.playlists);
  const errorKey = useStore(browse.playlists.state, (state) => state.errorKey);
  const selectedId = useStore(browse.place.state, (place) => place.selectedPlaylistId);
  const isLoading = useBrowseValue((stores) => selectLoadState(stores) === 'catalog');
  const editMode = useBrowseInput((input) => input.editMode);
  const movingId = usePlaylistEdit((edit) => edit.draggingPlaylistId);
  const chosenIds = usePlaylistEdit((edit) => edit.selectedBatchPlaylistIds);
  const events = useMemo(() => createPlaylistEvents(browse), [browse]);
  const isEmpty = playlists.length === 0;
  // Stands before the early return, because React needs the same hooks in each render. The
  // argument is true only when loading is over and there is no card to focus.
  useHeaderFocus(isEmpty && !isLoading);

  if (isEmpty) {
    // While the catalog loads, nothing is shown, so that the list isn't called empty too early. An
    // `errorKey` replaces the usual message.
    return isLoading ? null : (
      <div className="app-shell__empty" role="status">
        <TvIcon name="list" />
        <p>{t(errorKey ?? 'tv.browse.empty.playlists')}</p>
      </div>
    );
  }
  return (
    <>
      <MoveHint />
      <CardList
        kind={playlistRows}
        records={playlists}
        events={events}
        selectedId={selectedId}
        movingId={movingId}
        chosenIds={editMode ? chosenIds : null}
      />
    </>
  );
}
