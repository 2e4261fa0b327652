import type { SavedReference } from '@qelvo/library';
import { resolveDefaultFocusedId } from '@qelvo/playback';
import { useEffectEvent, useImperativeHandle, useLayoutEffect, useMemo, useRef, useState } from 'react';
import { reportInteraction } from '../interaction';
import type { LayerProps } from '../useLayers';
import { focusedRowClass, SiblingRow } from './SiblingRow';
import type { PlaybackSiblingItem } from './siblingItems';
import { rowHeight, useRowsInView } from './useRowsInView';
import type { Siblings } from './useSiblings';

interface SideListProps extends LayerProps {
  readonly isOpen: boolean;
  readonly title: string;
  readonly siblings: Siblings;
  readonly currentId: string;
  readonly onSwitch: (reference: SavedReference) => void;
}

/**
 * The list of channels or episodes beside the video. It is also rendered while closed, because it slides in
 * and out.
 */
export function SideList({ ref, isOpen, title, siblings, currentId, onSwitch, onClose, t }: SideListProps) {
  const { assets } = siblings;
  const listRef = useRef<HTMLDivElement>(null);
  const { rows, centerOn } = useRowsInView(listRef, assets.length);
  const [wantedId, setWantedId] = useState(currentId);
  const focusedRow = useMemo(() => {
    const focusedId = resolveDefaultFocusedId(assets, wantedId);
    return assets.findIndex(({ id }) => id === focusedId);
  }, [assets, wantedId]);

  function takeFocus() {
    const row = listRef.current?.querySelector<HTMLElement>(`.${focusedRowClass}`);
    // A clicked row already has the focus. Scrolling now would move it away from the pointer.
    if (!row || row === document.activeElement) return;
    // Without `preventScroll`, the browser would scroll by half a page.
    row.focus({ preventScroll: true });
    row.scrollIntoView({ block: 'nearest' });
  }

  useImperativeHandle(isOpen ? ref : null, () => ({
    takeFocus,
    moveFocus(direction) {
      if (direction !== 'up' && direction !== 'down') return;
      const next = assets[focusedRow + (direction === 'down' ? 1 : -1)];
      if (next) setWantedId(next.id);
    },
  }));

  const centerFocusedRow = useEffectEvent(() => centerOn(focusedRow));
  useLayoutEffect(() => {
    if (isOpen) centerFocusedRow();
  }, [isOpen]);

  const followFocusedRow = useEffectEvent(takeFocus);
  useLayoutEffect(() => {
    if (isOpen && focusedRow >= 0) followFocusedRow();
  }, [isOpen, focusedRow]);

  function activate({ id, reference }: PlaybackSiblingItem) {
    setWantedId(id);
    onClose();
    if (id !== currentId) onSwitch(reference);
  }

  // The focused row is drawn even when it is out of view, because the focus would be lost with the row.
  const drawnRows = [...new Set([...rows, focusedRow])].sort((a, b) => a - b);

  return (
    <aside
      className={`app-playback__siblings-sidebar${isOpen ? ' app-playback__siblings-sidebar--open' : ''}`}
      aria-label={t('tv.browse.categories')}
      inert={!isOpen}
    >
      <h2>{title}</h2>
      <div ref={listRef} className="app-playback__siblings-list">
        <div style={{ height: assets.length * rowHeight }}>
          {drawnRows.map((row) => {
            const asset = assets[row];
            if (!asset) return null;
            const item = siblings.toItem(asset);
            return (
              <SiblingRow
                key={item.id}
                item={item}
                row={row}
                fallbackImageUrl={siblings.seriesImageUrl}
                isCurrent={item.id === currentId}
                isFocused={row === focusedRow}
                onFocus={() => {
                  setWantedId(item.id);
                  reportInteraction();
                }}
                onPress={() => activate(item)}
              />
            );
          })}
        </div>
      </div>
    </aside>
  );
}
