/*
 * Shows the open film or series as a full page: backdrop, title, actions, chips, overview, and
 * then episodes for a series or the cast for a film. The outer component decides from the browse
 * state whether a page is open and which item it shows; the inner one draws that item and connects
 * the keys. Loading is left to the browse units, so the sections fill in as their data arrives.
 */
import type { CatalogItem } from '@qelvo/catalog';
import { isSeriesRecord } from '@qelvo/library';
import { pressBack } from '@qelvo/shell';
import { memo, useRef } from 'react';
import { resolveHeroOverviewText } from '../../display/itemTexts';
import { selectDetailItem, selectIsDetailPageOpen } from '../selectors';
import { useBrowseInput, useBrowseValue } from '../useBrowse';
import { CastCard } from './CastCard';
import { DetailActionRow } from './DetailActionRow';
import { DetailBackdrop } from './DetailBackdrop';
import { DetailChips } from './DetailChips';
import { SeriesEpisodesSection } from './SeriesEpisodesSection';
import { useDetailKeys } from './useDetailKeys';

/** The page of one film or series, over the content area. Draws nothing while it is closed. */
export const VodDetailPage = memo(function VodDetailPage() {
  // The hero summary uses the same item without this check, since it also follows the item while
  // the page is closed.
  const item = useBrowseValue((browse) => (selectIsDetailPageOpen(browse) ? selectDetailItem(browse) : null));
  // With this `key`, another film or series gets a new `Page`, which doesn't keep the old scroll position.
  return item && <Page key={item.id} item={item} />;
});

/**
 * A component of its own, so that its ref and key handling exist only while a page is open and
 * start afresh with each item.
 */
function Page({ item }: { readonly item: CatalogItem }) {
  const t = useBrowseInput((input) => input.t);
  const locale = useBrowseInput((input) => input.locale);
  const pageRef = useRef<HTMLElement>(null);
  // The hook gets the ref, and the handlers it returns are spread on the same `article`, so they
  // also receive the key events that bubble up from the controls inside.
  const keys = useDetailKeys(pageRef);
  const closeLabel = t('tv.browse.detail.action.close');

  return (
    <article ref={pageRef} className="app-shell__vod-detail" aria-label={item.name} {...keys}>
      <div className="app-shell__vod-detail-hero">
        <DetailBackdrop item={item} />
        <button
          type="button"
          className="app-shell__desktop-back"
          aria-label={closeLabel}
          title={closeLabel}
          onClick={pressBack}
        >
          ‹
        </button>
        <h1 className="app-shell__vod-detail-title">{item.name}</h1>
      </div>
      <div className="app-shell__vod-detail-body">
        <DetailActionRow item={item} />
        <DetailChips item={item} locale={locale} />
        <section className="app-shell__vod-detail-card">
          <h2>{t('tv.browse.detail.label.overview')}</h2>
          <p>{resolveHeroOverviewText(item, null, locale) ?? t('tv.browse.detail.empty.overview')}</p>
        </section>
        {isSeriesRecord(item) ? <SeriesEpisodesSection series={item} /> : <CastCard itemId={item.id} />}
      </div>
    </article>
  );
}
