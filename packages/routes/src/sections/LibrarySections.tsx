/*
 * Draws History and Search out of the sections that its caller passes in. In each render,
 * `listRows` turns the sections into rows, and those same rows drive the cards, the arrow targets
 * and the focus hook. A press first tells the hook which place was used, then opens the card or
 * expands the section. Which section is expanded is the caller's state, so each change goes out
 * through `onExpand` and comes back as a prop.
 */
import { warn } from '@qelvo/common';
import type { Translator } from '@qelvo/i18n';
import { Spinner } from '@qelvo/shell';
import { type CSSProperties, type ReactNode, type RefObject, useEffect, useState } from 'react';
import { createArrowKeyHandler } from './arrowKeys';
import { type Card, type PageName, type SectionKey, type Sections, sectionDetails } from './contracts';
import { buildFocusId, listRows, type Place, type Row, resolveArrowTargets } from './rows';
import { type Control, LiveCard, PlaylistCard, PosterCard, ShowMoreTile } from './SectionCards';
import { useSectionFocus } from './useSectionFocus';

interface LibrarySectionsProps {
  readonly page: PageName;
  readonly t: Translator;
  readonly resultsRef: RefObject<HTMLDivElement | null>;
  readonly sections: Sections<Card>;
  readonly previewLimit: number;
  readonly expandedSection: SectionKey | null;
  /** Null collapses the expanded section. */
  readonly onExpand: (key: SectionKey | null) => void;
  /**
   * While true, the empty note is held back, and an empty History doesn't yet hand the focus to
   * the sidebar.
   */
  readonly isLoading: boolean;
  /** Shown when there are no cards and none are still loading. */
  readonly emptyNote: ReactNode;
}

const cardViews = { playlists: PlaylistCard, series: PosterCard, movies: PosterCard, liveChannels: LiveCard };

/**
 * The content of History and of Search: one row of cards for each section. One section can be expanded to a
 * grid.
 */
export function LibrarySections(props: LibrarySectionsProps) {
  const { page, t, resultsRef, sections, expandedSection, onExpand, isLoading, emptyNote } = props;
  // React calls the factory once, on mount. A new handler in each render would forget the last
  // move, and a held arrow key would no longer be slowed down.
  const [onKeyDown] = useState(createArrowKeyHandler);
  const rows = listRows(sections, expandedSection, props.previewLimit);
  const hasCards = rows.length > 0;
  const focus = useSectionFocus({ page, resultsRef, rows, isLoading, expandedSection, onExpand });

  // While a section is expanded, `listRows` returns no other section. So no rows means that this
  // one is empty, even if others have cards.
  const isExpandedEmpty = expandedSection !== null && !hasCards;
  useEffect(() => {
    // Calls `onExpand` and not `focus.expand`, because nobody pressed anything here and the focus
    // must not be moved.
    if (isExpandedEmpty) onExpand(null);
  }, [isExpandedEmpty, onExpand]);

  function buildControl(row: Row<Card>, place: Place): Control {
    const focusId = buildFocusId(page, row.key, place);
    function onActivate() {
      // Must come first: `expand` later focuses the remembered place, and opening a card can
      // unmount this screen.
      focus.remember(row, place);
      if (place === 'more') focus.expand(row.key);
      else row.shown[place]?.open().catch((error: unknown) => warn(`[${page}] not opened`, error));
    }
    // `row` must be an object out of `rows`, as its neighbours are found by identity.
    return { focusId, targets: resolveArrowTargets(page, rows, row, place), onActivate, onKeyDown };
  }

  // With six movies and a limit of four, the row shows four cards and the "Show More" tile, so it
  // gets 4 + 1 = 5 columns. An expanded row has no limit, so the number in its heading counts the
  // whole section.
  function renderSection(row: Row<Card>) {
    const { key, shown, hasMore } = row;
    const CardView = cardViews[key];
    const title = t(sectionDetails[key].titleKey);
    return (
      <section
        key={key}
        className={`app-search__section${expandedSection ? ' app-search__section--expanded' : ''}`}
      >
        {expandedSection && <CollapseButton t={t} onClick={() => focus.expand(null)} />}
        <h2>{expandedSection ? `${title} (${shown.length})` : title}</h2>
        <div
          className={`app-search__row app-search__row--${expandedSection ? 'grid' : 'preview'}`}
          style={{ '--app-search-preview-columns': shown.length + Number(hasMore) } as CSSProperties}
        >
          {shown.map((card, index) => {
            const control = buildControl(row, index);
            // The key is the card's position, so the focus keeps its position when other results arrive.
            return <CardView key={control.focusId} card={card} control={control} />;
          })}
          {hasMore && (
            <ShowMoreTile label={t('tv.search.action.showMore')} control={buildControl(row, 'more')} />
          )}
        </div>
      </section>
    );
  }

  return (
    <div className={`app-search app-search--${page}`}>
      <div ref={resultsRef} className="app-search__results" aria-busy={isLoading}>
        {isLoading && <Spinner size={28} className="app-search__spinner" />}
        {rows.map(renderSection)}
        {!isLoading && !expandedSection && !hasCards && emptyNote && (
          <div className="app-search__no-results" role="status" aria-live="polite">
            {emptyNote}
          </div>
        )}
      </div>
    </div>
  );
}

/**
 * Collapses the expanded section. History and Search need this button, because their header has no Back
 * button.
 */
function CollapseButton({ t, onClick }: { readonly t: Translator; readonly onClick: () => void }) {
  const label = t('tvGuide.action.close');
  return (
    <button
      type="button"
      className="app-shell__desktop-back"
      aria-label={label}
      title={label}
      onClick={onClick}
    >
      ‹
    </button>
  );
}
