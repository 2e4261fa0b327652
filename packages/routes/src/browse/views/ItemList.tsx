/*
 * Connects the items of the opened playlist to `CardList`, for the `kind` of card that the caller
 * chooses. Items, selection and edit state come from the stores of `browse`, and the events of the
 * cards go back to its parts through `createItemEvents`. The component itself holds no state.
 */
import type { CatalogItem } from '@qelvo/catalog';
import { pressBack, useStore } from '@qelvo/shell';
import { useMemo } from 'react';
import { LoadingIndicator } from '../../cards/LoadingIndicator';
import type { Browse } from '../createBrowse';
import { useItemEdit } from '../edit/useEdit';
import { selectLoadState } from '../selectors';
import { useBrowse, useBrowseInput, useBrowseValue } from '../useBrowse';
import { CardList } from './list/CardList';
import type { CardEvents, CardKind } from './list/contracts';

const createItemEvents = ({ flow, edit, items, intents }: Browse): CardEvents => ({
  focus(id, row) {
    flow.handleItemFocus(id, row);
    edit.items.focus(id);
  },
  claimsActivation: edit.items.claimsActivation,
  activate: (id) => void flow.activateItem(id),
  menu: edit.items.openLongPressMenu,
  pick: edit.items.pick,
  drop: edit.items.drop,
  leave: pressBack,
  nearEnd: () => void items.loadMoreItems(),
  visible: intents.setVisible,
  hover: intents.handleDesktopItemHoverChange,
});

interface ItemListProps {
  readonly kind: CardKind<CatalogItem>;
  readonly isHidden?: boolean;
}

/** The opened playlist's items. */
export function ItemList({ kind, isHidden }: ItemListProps) {
  const browse = useBrowse();
  const t = useBrowseInput((input) => input.t);
  const items = useStore(browse.items.state, (state) => state.items);
  const playlistId = useStore(browse.items.state, (state) => state.playlistId);
  const viewKey = useStore(browse.items.state, (state) => state.viewKey);
  const selectedId = useStore(browse.place.state, (place) => place.selectedItemId);
  const isLoading = useBrowseValue((stores) => selectLoadState(stores) !== 'idle');
  const movingId = useItemEdit((edit) => edit.sortingItemId);
  // Null means that batch editing is off. An empty set means that it is on with nothing chosen,
  // and the cards then show empty check marks.
  const chosenIds = useItemEdit((edit) => (edit.isDetailBatchEditMode ? edit.selectedDetailItemIds : null));
  // Keeps the same `events` object between renders for as long as `browse` is the same.
  const events = useMemo(() => createItemEvents(browse), [browse]);

  // Another playlist or `listClass` changes the key, so React mounts a new list instead of reusing
  // the old one. The indicator appears only while there are no items, so loading more leaves the
  // list as it is.
  return (
    <CardList
      key={`${kind.listClass} ${playlistId}`}
      kind={kind}
      records={items}
      viewKey={viewKey}
      events={events}
      selectedId={selectedId}
      movingId={movingId}
      chosenIds={chosenIds}
      isHidden={isHidden}
    >
      {items.length === 0 && isLoading && <LoadingIndicator message={t('tv.browse.loading.catalog')} />}
    </CardList>
  );
}
