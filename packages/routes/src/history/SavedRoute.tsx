/*
 * Shows the stored history as cards in four sections and opens the entry behind a card.
 * `useHistory` reads and groups the entries, then looks up pictures and locks in a second step,
 * and `toCard` merges both by history identity. A press passes the parental check first and then
 * leads to the player, a playlist or a detail route. The clearing dialog is rendered here too and
 * reports to the parent through `onHistoryCleared`.
 */
import { appUserStateStore, resolveHistoryIdentity, type SavedReference } from '@qelvo/library';
import { isCatchupReferenceId } from '@qelvo/playback';
import {
  getSavedRouteAppRoute,
  getSavedRouteEmptyKey,
  type SavedRouteProps,
  sendAppEvent,
  TvIcon,
  useLoaded,
  useParentalAccess,
} from '@qelvo/shell';
import { useCallback, useMemo, useRef, useState } from 'react';
import type { Card, SectionKey } from '../sections/contracts';
import { LibrarySections } from '../sections/LibrarySections';
import { useSearchPreviewLimit } from '../sections/previewLimit';
import { buildPlaylistRoute } from '../sections/routes';
import { ClearConfirmation } from './ClearConfirmation';
import { buildHistorySections, resolveHistoryCardTitle } from './entries';
import { readCardLooks, resolveHistoryItemRoute } from './lookups';

/** Cards are shown as soon as the history is read. Pictures and locks from the library are added later. */
function useHistory(revision: number) {
  // `revision` isn't used inside the callback. It is a dependency so that a new value creates a
  // new callback and the history is read again.
  const loadSavedReferences = useCallback(() => appUserStateStore.listHistory(), [revision]);
  const { status, value: entries } = useLoaded(loadSavedReferences, '[history] not read');
  // Memoized because `readLooks` depends on `sections`: a new object on each render would start
  // the lookup again each time.
  const sections = useMemo(() => buildHistorySections(entries ?? []), [entries]);
  const readLooks = useCallback(() => readCardLooks(sections), [sections]);
  const looks = useLoaded(readLooks, '[history] pictures and locks not read').value;
  return { sections, looks, isLoading: status === 'loading' };
}

/** The History screen. Each card leads back to something that was played or opened. */
export function SavedRoute(props: SavedRouteProps) {
  const { t, onNavigateRoute } = props;
  const { sections, looks, isLoading } = useHistory(props.userStateRevision);
  const access = useParentalAccess(t);
  const resultsRef = useRef<HTMLDivElement>(null);
  const previewLimit = useSearchPreviewLimit();
  const [expandedSection, setExpandedSection] = useState<SectionKey | null>(null);

  async function handleHistoryItemActivate(entry: SavedReference) {
    // Has to come before all the ways to open an entry. When access is refused, the press does
    // nothing.
    if (!(await access.ensureReferenceAccess(entry))) return;
    const { id, kind, routeType } = entry;
    // The library has no record for a past programme, so no route leads to it and it is played directly.
    if (isCatchupReferenceId(id)) return props.onPlayReference(entry);
    // For an episode, the route leads to its series.
    if (kind !== 'playlist') return onNavigateRoute(await resolveHistoryItemRoute(entry));
    // For playlists, `buildHistorySections` has already set `id` to the playlist's id, even if the
    // entry was stored in another form.
    sendAppEvent('qelvo:open-playlist', { route: getSavedRouteAppRoute(routeType), playlistId: id });
    onNavigateRoute(buildPlaylistRoute('history', routeType, id));
  }

  // The look is spread after `iconUrl`, so a picture from the library replaces the entry's own.
  // While the looks are loading, or when a look is empty, `imageUrl` stays. Live channels get no
  // look, because `readCardLooks` leaves them out.
  const toCard = (entry: SavedReference): Card => ({
    id: resolveHistoryIdentity(entry),
    name: resolveHistoryCardTitle(entry),
    type: entry.routeType,
    iconUrl: entry.imageUrl ?? '',
    ...looks?.get(resolveHistoryIdentity(entry)),
    open: () => handleHistoryItemActivate(entry),
  });

  return (
    <>
      <LibrarySections
        page="history"
        t={t}
        resultsRef={resultsRef}
        sections={{
          playlists: sections.playlists.map(toCard),
          series: sections.series.map(toCard),
          movies: sections.movies.map(toCard),
          liveChannels: sections.liveChannels.map(toCard),
        }}
        previewLimit={previewLimit}
        expandedSection={expandedSection}
        onExpand={setExpandedSection}
        isLoading={isLoading}
        emptyNote={
          <>
            <TvIcon name="history" />
            <p>{t(getSavedRouteEmptyKey(props.kind))}</p>
          </>
        }
      />
      <ClearConfirmation t={t} onCleared={props.onHistoryCleared} />
      {access.modal}
    </>
  );
}
