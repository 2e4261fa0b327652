/*
 * Draws one channel's row of the guide: a button with the channel's name, then a button for each
 * programme, or one placeholder if there are none. Each `useStore` call reduces a store to the
 * little that this row needs, so that a scroll, a tick of the clock or a move of the focus
 * elsewhere usually leaves its values unchanged. The `data-row` and `data-index` attributes are
 * what `readCell` and `findCell` use to get from an element to its cell and back.
 */
import type { Asset } from '@qelvo/library';
import { Spinner, type Store, useStore } from '@qelvo/shell';
import { memo } from 'react';
import { ChannelLogo } from '../../../cards/ChannelLogo';
import { useBrowse, useBrowseInput } from '../../useBrowse';
import type { TimeSpan } from '../programmes';
import { fmt } from './clock';
import { type GridView, resolveBlock } from './geometry';
import { type GuideSelection, selectProgrammes } from './gridFocus';
import { channelIndex } from './moves';

export interface GuideRowStores {
  readonly selection: Store<GuideSelection>;
  readonly view: Store<GridView>;
  readonly clock: Store<number>;
}

interface GuideRowProps extends GuideRowStores {
  readonly channel: Asset;
  readonly row: number;
}

/**
 * The start counts as on air, but the stop doesn't. With programmes from 19 to 20 and from 20 to
 * 21, at 20 the first is past and the second is live. A programme that is still to come gets no
 * class.
 */
function resolveTenseClass({ start, stop }: TimeSpan, now: number) {
  if (stop <= now) return 'tv-guide__programme--past';
  return start <= now ? 'tv-guide__programme--live' : '';
}

export const GuideRow = memo(function GuideRow({ channel, row, selection, view, clock }: GuideRowProps) {
  const guide = useBrowse().fullGuide.state;
  const t = useBrowseInput((input) => input.t);
  const programmes = useStore(guide, (state) => selectProgrammes(state, row));
  const isLoading = useStore(guide, (state) => state.loadingChannelIds.has(channel.id));
  // Rows without the selection get null, so a move within one row changes nothing for the others.
  const selected = useStore(selection, (state) => (state.row === row ? state : null));
  // Finds the first programme that ends after the left edge of the view. A row out of view gets
  // -1, which matches no programme, so its value stays the same while the grid scrolls sideways.
  const cutIndex = useStore(view, ({ firstRow, lastRow, edgeTime }) =>
    row < firstRow || row > lastRow ? -1 : programmes.findIndex(({ stop }) => stop > edgeTime),
  );
  // The row is drawn again only when one of its programmes begins or ends.
  useStore(clock, (now) => programmes.map((programme) => resolveTenseClass(programme, now)).join());

  // Only the selected cell can be reached with Tab. The others have -1, which still lets `focus`
  // in gridFocus.ts put the focus on them.
  const describeCell = (index: number) => ({
    'data-index': index,
    tabIndex: selected?.index === index ? 0 : -1,
  });

  return (
    <div className="tv-guide__row" data-row={row}>
      <button
        type="button"
        className={`tv-guide__channel${selected ? ' tv-guide__channel--active' : ''}`}
        {...describeCell(channelIndex)}
      >
        <span className="tv-guide__channel-logo">
          <ChannelLogo channel={channel} />
          {isLoading && (
            <span role="img" aria-label={t('tv.browse.loading.guide')}>
              <Spinner size={18} />
            </span>
          )}
        </span>
        <span className="tv-guide__channel-copy">
          <span className="tv-guide__channel-label">{channel.name}</span>
          {channel.hasCatchup && <span className="tv-badge">{t('Catch-Up')}</span>}
        </span>
      </button>
      <div className="tv-guide__programmes">
        {programmes.map((programme, index) => {
          // `programmeIndex` is compared here instead of `index`, so that a programme stays marked
          // while the focus is on the channel's name.
          const classes = [
            'tv-guide__programme',
            resolveTenseClass(programme, clock.get()),
            index === selected?.programmeIndex && 'tv-guide__programme--selected',
            index === cutIndex && 'tv-guide__programme--cut',
          ];
          return (
            <button
              key={programme.entry.id}
              type="button"
              className={classes.filter(Boolean).join(' ')}
              style={resolveBlock(guide.get().day, programme)}
              {...describeCell(index)}
            >
              <strong>{programme.entry.title || '-'}</strong>
              <span>{fmt(programme.start)}</span>
            </button>
          );
        })}
        {programmes.length === 0 && (
          <button
            type="button"
            className="tv-guide__programme tv-guide__programme--empty"
            {...describeCell(0)}
          >
            <strong>{t('tv.browse.guide.unavailable')}</strong>
          </button>
        )}
      </div>
    </div>
  );
});
