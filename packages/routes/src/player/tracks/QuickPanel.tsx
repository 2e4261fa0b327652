import { listFocusable, TvIcon } from '@qelvo/shell';
import { type ReactNode, useEffect, useEffectEvent, useImperativeHandle, useRef } from 'react';
import { reportInteraction } from '../interaction';
import { focusNode, isNoControlFocused, moveLinearFocus } from '../playerFocus';
import type { LayerProps } from '../useLayers';

export interface QuickPanelOption {
  readonly id: string;
  readonly label: string;
  readonly isChecked: boolean;
  /** Why the option can't be chosen, or null when it can be. */
  readonly whyNot: string | null;
  choose?(): void;
}

interface QuickPanelProps extends LayerProps {
  readonly title: string;
  readonly options: readonly QuickPanelOption[];
  /** Shown above the options. */
  readonly children?: ReactNode;
}

/** A panel in the corner of the video, to choose one of a few options. It stays open after a choice. */
export function QuickPanel({ ref, title, options, onClose, t, children }: QuickPanelProps) {
  const panelRef = useRef<HTMLElement>(null);
  const closeRef = useRef<HTMLButtonElement>(null);
  const lastOption = useRef<HTMLElement | null>(null);

  const list = (selector: string) => listFocusable(panelRef.current, selector);
  /**
   * Focuses the option that was focused last. If there is none, or it is gone, focuses the checked option.
   */
  const focusOption = () => focusNode(lastOption.current) || focusNode(list('[aria-checked="true"]')[0]);

  useImperativeHandle(ref, () => ({
    takeFocus: () => focusNode(lastOption.current) || focusNode(closeRef.current),
    moveFocus(direction) {
      if (direction === 'down' && document.activeElement === closeRef.current) focusOption();
      else moveLinearFocus(list('button'), direction);
    },
  }));

  const replaceLostOption = useEffectEvent(() => {
    if (lastOption.current?.isConnected === false && isNoControlFocused()) focusOption();
  });
  useEffect(() => replaceLostOption());

  return (
    <section ref={panelRef} className="app-playback__overlay-panel app-playback__quick-panel">
      <header>
        <h2>{title}</h2>
        <button
          ref={closeRef}
          type="button"
          className="app-playback__quick-panel-close"
          data-sn-focusable="true"
          aria-label={t('tv.playback.epg.close')}
          title={t('tv.playback.epg.close')}
          onClick={onClose}
        >
          <TvIcon name="close" />
        </button>
      </header>
      <div className="app-playback__quick-panel-options" role="radiogroup" aria-label={title}>
        {children}
        {options.map(({ id, label, isChecked, whyNot, choose }) => (
          // biome-ignore lint/a11y/useSemanticElements: radio inputs would choose whatever the arrows pass over.
          <button
            key={id}
            type="button"
            className="app-playback__quick-panel-option"
            role="radio"
            aria-checked={isChecked}
            disabled={whyNot !== null}
            data-quick-panel-option-id={id}
            data-sn-focusable={whyNot === null}
            onFocus={({ currentTarget }) => {
              lastOption.current = currentTarget;
            }}
            onClick={() => {
              choose?.();
              reportInteraction();
            }}
          >
            {isChecked && <i aria-hidden="true">✓</i>}
            {label}
            {whyNot && <small>{whyNot}</small>}
          </button>
        ))}
      </div>
    </section>
  );
}
