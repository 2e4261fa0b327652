/*
 * Shows one programme of the channel's guide in a dialog over the video. The position belongs to
 * `guide`: the step buttons and the Left and Right keys call `guide.step`, and the next render
 * shows the entry at the new index. Keys come in through the handle in `ref`, while the pointer
 * uses the buttons and the backdrop. Without an entry, a note says that the guide is loading or
 * unavailable.
 */
import { getGuideEntryProgress } from '@qelvo/catalog';
import type { PlaybackSession } from '@qelvo/playback';
import { Pill, TvIcon } from '@qelvo/shell';
import { useImperativeHandle, useRef } from 'react';
import { ChannelLogo } from '../../cards/ChannelLogo';
import { ProgressLine } from '../../cards/marks';
import { formatGuideTimeRange } from '../../display/formatters';
import { focusNode } from '../playerFocus';
import type { LayerProps } from '../useLayers';
import type { ChannelGuide } from './useChannelGuide';

interface GuidePanelProps extends LayerProps {
  readonly session: PlaybackSession;
  readonly routeLabel: string;
  readonly guide: ChannelGuide;
}

/** The channel's programmes, one at a time. They can only be read, not played. */
export function GuidePanel({ ref, session, routeLabel, guide, onClose, t }: GuidePanelProps) {
  const closeRef = useRef<HTMLButtonElement>(null);
  const cardRef = useRef<HTMLButtonElement>(null);
  // `timeline` is the list to step through. `onAir` only decides which entry carries the Current
  // or the Next pill, matched by id.
  const { onAir, timeline } = guide;
  const { entries, index } = timeline;
  // Undefined for an empty list, which brings up the note instead of the card.
  const entry = entries[index];

  // Has no dependency list, so the handle is renewed at each render and steps with the present
  // `guide`.
  useImperativeHandle(ref, () => ({
    // The Close button is there even while the guide loads, whereas the card needs an entry.
    takeFocus: () => focusNode(closeRef.current),
    moveFocus(direction) {
      // Left and Right change the programme and leave the focus where it is. Up goes to Close and
      // Down to the card.
      if (direction === 'left' || direction === 'right') guide.step(direction === 'left' ? -1 : 1);
      else focusNode(direction === 'up' ? closeRef.current : cardRef.current);
    },
  }));

  // A step is disabled where the neighbour is missing: at index 0, "previous" looks up
  // `entries[-1]`, which is undefined. This guards the buttons only. Arrow keys call `guide.step`
  // without the check.
  const renderStep = (name: 'previous' | 'next', by: -1 | 1) => (
    <button
      type="button"
      className={`app-playback__epg-step app-playback__epg-step--${name}`}
      data-sn-focusable="true"
      aria-label={t(`tv.playback.epg.${name}`)}
      title={t(`tv.playback.epg.${name}`)}
      disabled={!entries[index + by]}
      onClick={() => guide.step(by)}
    >
      <TvIcon name="back" />
    </button>
  );

  return (
    // biome-ignore lint/a11y: for the pointer only; Back and the Close button do the same by keys.
    <div
      className="app-playback__sheet-backdrop--epg"
      onClick={({ target, currentTarget }) => target === currentTarget && onClose()}
    >
      <section
        className="app-playback__epg-modal app-playback__overlay-panel"
        role="dialog"
        aria-label={t('tv.playback.epg.title')}
      >
        <header>
          <h2>{t('tv.playback.epg.title')}</h2>
          <span>{routeLabel}</span>
          <button
            ref={closeRef}
            type="button"
            className="tv-button"
            data-sn-focusable="true"
            onClick={onClose}
          >
            {t('tv.playback.epg.close')}
          </button>
        </header>
        <div className="app-playback__epg-channel">
          <ChannelLogo channel={{ iconUrl: session.imageUrl ?? '' }} />
          {session.title}
        </div>
        {entry ? (
          <div className="app-playback__epg-steps">
            {renderStep('previous', -1)}
            <button ref={cardRef} type="button" className="app-playback__epg-card" data-sn-focusable="true">
              {entry.id === onAir.current?.id && <Pill tone="accent">{t('tv.browse.guide.current')}</Pill>}
              {entry.id === onAir.next?.id && <Pill>{t('tv.browse.guide.next')}</Pill>}
              <strong>{entry.title || '-'}</strong>
              <time>{formatGuideTimeRange(entry)}</time>
              <ProgressLine progress={getGuideEntryProgress(entry) ?? 0} />
              {entry.description && <p>{entry.description}</p>}
            </button>
            {renderStep('next', 1)}
          </div>
        ) : (
          <p className="app-playback__epg-note" role="status">
            {t(guide.isLoading ? 'tv.browse.loading.guide' : 'tv.playback.epg.unavailable')}
          </p>
        )}
      </section>
    </div>
  );
}
