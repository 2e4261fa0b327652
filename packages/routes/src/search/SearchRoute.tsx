/*
 * Shows the hits for the sidebar's text as sections of cards. The trimmed text and the measured
 * preview limit go to a search object, whose store feeds the results back into the render. Each
 * hit is turned into a card that asks for parental access when it is opened, and navigates only if
 * that is granted. The access dialog is rendered beside the sections, so it has to stay in the
 * output.
 */
import { appCatalogMaterializationService, type CatalogItem } from '@qelvo/catalog';
import { appLibraryDatabase, createItemStore, isSeriesRecord, type Playlist } from '@qelvo/library';
import { type SearchRouteProps, TvIcon, useParentalAccess, useStore } from '@qelvo/shell';
import { useLayoutEffect, useRef, useState } from 'react';
import { getPosterUrl } from '../artwork/choice';
import type { Card } from '../sections/contracts';
import { LibrarySections } from '../sections/LibrarySections';
import { useSearchPreviewLimit } from '../sections/previewLimit';
import { buildPlaylistRoute, resolveItemRoute } from '../sections/routes';
import { createSearch } from './createSearch';
import { noResults } from './results';

const services = { library: appLibraryDatabase, catalog: appCatalogMaterializationService };

/** The Search screen, with the results for the text in the sidebar's search box. */
export function SearchRoute({ query: text, t, onNavigate }: SearchRouteProps) {
  // Text of nothing but spaces becomes an empty query, which starts no search. A trailing space
  // doesn't restart one either, as the effect below sees the same query.
  const query = text.trim();
  const access = useParentalAccess(t);
  const resultsRef = useRef<HTMLDivElement>(null);
  const previewLimit = useSearchPreviewLimit(resultsRef);
  // The initializer runs once per mounted screen, so the search keeps its timer and cached results
  // across renders.
  const [search] = useState(() => createSearch(services));
  const { results, expandedSection, isLoading } = useStore(search.state, (state) => state);
  // A layout effect runs before the browser paints, so a new query resets the old results before
  // they can be painted under it. The cleanup stops a waiting or running search when the query or
  // limit changes, and when the screen is left.
  useLayoutEffect(() => {
    search.ask(query, previewLimit);
    return search.stop;
  }, [search, query, previewLimit]);

  const toPlaylistCard = (playlist: Playlist): Card => ({
    ...playlist,
    async open() {
      if (!(await access.ensurePlaylistAccess(playlist.id))) return;
      onNavigate(buildPlaylistRoute('search', playlist.type, playlist.id));
    },
  });

  function toItemCard(hit: CatalogItem): Card {
    const type = isSeriesRecord(hit) ? 'serie' : hit.type;
    async function handleItemActivate() {
      // The item may have got a playlist since the search, and that playlist may be locked.
      const item = (await createItemStore(appLibraryDatabase).get(hit.id)) ?? hit;
      // Access is checked for the record just read, not for the hit, and the route uses that
      // record's playlist too.
      if (!(await access.ensureItemAccess(item))) return;
      onNavigate(await resolveItemRoute('search', type, { assetId: item.id, playlistId: item.playlistId }));
    }
    return {
      id: hit.id,
      name: hit.name,
      type,
      iconUrl: getPosterUrl(hit) ?? '',
      isProtected: hit.isProtected,
      open: handleItemActivate,
    };
  }

  // Null means that there is no answer yet. The sections then get empty lists, but the note about
  // finding nothing is left out, since it needs real results.
  const { playlists, series, movies, liveChannels } = results ?? noResults;
  return (
    <>
      <LibrarySections
        page="search"
        t={t}
        resultsRef={resultsRef}
        sections={{
          playlists: playlists.map(toPlaylistCard),
          series: series.map(toItemCard),
          movies: movies.map(toItemCard),
          liveChannels: liveChannels.map(toItemCard),
        }}
        previewLimit={previewLimit}
        expandedSection={expandedSection}
        onExpand={search.expand}
        isLoading={isLoading}
        emptyNote={
          results && (
            <>
              <TvIcon name="search" />
              <p>{t('tv.search.empty.message')}</p>
              <strong dir="auto">"{query}"</strong>
            </>
          )
        }
      />
      {access.modal}
    </>
  );
}
