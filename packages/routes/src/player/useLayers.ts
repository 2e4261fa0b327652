import type { Translator } from '@qelvo/i18n';
import { type Direction, sendAppEvent } from '@qelvo/shell';
import { type Ref, useEffect, useRef, useState } from 'react';
import { reportInteraction } from './interaction';
import { focusNode, focusPrimaryControl } from './playerFocus';

export type LayerName = 'subtitles' | 'audio' | 'epg' | 'siblings';

/**
 * A panel, or the list of channels or episodes. While it is open, it has the focus and the arrow keys move
 * inside it.
 */
interface PlayerLayer {
  takeFocus(): void;
  moveFocus(direction: Direction): void;
}

export interface LayerProps {
  readonly ref: Ref<PlayerLayer>;
  readonly onClose: () => void;
  readonly t: Translator;
}

export type PlayerLayers = ReturnType<typeof useLayers>;

/** Tells which layer is open. Only one can be open at a time. */
export function useLayers() {
  const [openName, setOpenName] = useState<LayerName | null>(null);
  const layerRef = useRef<PlayerLayer>(null);
  const opener = useRef<Element | null>(null);
  const isPanelOpen = openName !== null && openName !== 'siblings';

  useEffect(() => void sendAppEvent('qelvo:playback-sheet-state', { open: isPanelOpen }), [isPanelOpen]);

  // Must run after the effect above, which sends an event that also moves the focus.
  useEffect(() => {
    if (openName) layerRef.current?.takeFocus();
    else if (opener.current) focusNode(opener.current.closest('button')) || focusPrimaryControl();
  }, [openName]);

  return {
    openName,
    isPanelOpen,
    /** The open layer sets this ref. */
    layerRef,
    /** When the layer closes, the focus returns to `from`. */
    open(name: LayerName, from: Element | null) {
      opener.current = from;
      setOpenName(name);
    },
    close() {
      setOpenName(null);
      reportInteraction();
    },
  };
}
