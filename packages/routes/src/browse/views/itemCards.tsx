/*
 * Defines the kinds of card in which `CardList` can show a catalog item: channel row, film or
 * series row, and poster. Each kind adds its classes and its `Content` to shared settings, and
 * `withBatchCheck` adds the check mark to all three in the same way.
 */
import type { CatalogItem } from '@qelvo/catalog';
import { isSeriesRecord } from '@qelvo/library';
import { LiveChannelRow } from '../../cards/LiveChannelRow';
import { BatchCheck } from '../../cards/marks';
import { VodListRow, VodPosterCard } from '../../cards/VodCards';
import { revealByLeastMove } from '../focus/reveal';
import { useCurrentGuide } from '../guide/useCurrentGuide';
import { useBrowse } from '../useBrowse';
import type { CardContentProps, CardKind } from './list/contracts';

type ItemContentProps = CardContentProps<CatalogItem>;

function ChannelContent({ record }: ItemContentProps) {
  // Read without a subscription: a new `t` shows up when the row next renders.
  const { t } = useBrowse().input.get();
  const currentGuide = useCurrentGuide(record.id);
  // Comes after `useCurrentGuide`, because a hook must not be skipped. A series has no channel
  // row.
  if (isSeriesRecord(record)) return null;
  return <LiveChannelRow item={record} currentGuide={currentGuide} catchupLabel={t('Catch-Up')} />;
}

/**
 * Call it outside components: each call makes a new component type, and React would mount the
 * content anew. False still shows a mark, an empty one; only null shows none.
 */
const withBatchCheck = (Content: CardKind<CatalogItem>['Content']) => (props: ItemContentProps) => (
  <>
    <Content {...props} />
    {props.isChosen !== null && <BatchCheck isOn={props.isChosen} />}
  </>
);

const itemCards = { dragType: 'text/qelvo-item', reveal: revealByLeastMove };

export const channelRows: CardKind<CatalogItem> = {
  ...itemCards,
  listClass: 'app-shell__live-list',
  cardClass: 'app-shell__browse-item app-shell__live-row tv-row',
  selectedClass: 'app-shell__live-row--selected',
  Content: withBatchCheck(ChannelContent),
  nearMargin: 0,
  endDistance: 500,
};

const vodCards = { ...itemCards, nearMargin: 180, endDistance: 600 };

export const vodRows: CardKind<CatalogItem> = {
  ...vodCards,
  listClass: 'app-shell__live-list',
  cardClass: 'app-shell__browse-item app-shell__vod-row tv-row',
  selectedClass: 'app-shell__browse-item--selected',
  Content: withBatchCheck(({ record, isNearView }) => <VodListRow item={record} isNearView={isNearView} />),
};

export const vodPosters: CardKind<CatalogItem> = {
  ...vodCards,
  listClass: 'app-shell__browse-scroll',
  cardClass: 'app-shell__browse-item app-shell__poster-card',
  selectedClass: 'app-shell__browse-item--selected',
  Content: withBatchCheck(({ record, isNearView }) => (
    <VodPosterCard item={record} isNearView={isNearView} />
  )),
};
