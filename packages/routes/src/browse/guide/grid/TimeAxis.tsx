/*
 * Draws the hour marks above the grid and the present time, as a label among the hours and as a
 * line down the rows. All positions come from `toOffset`, which the programme blocks use too, so
 * the marks and the blocks line up.
 */
import { padTwoDigits } from '@qelvo/playback';
import { type Store, useStore } from '@qelvo/shell';
import { memo } from 'react';
import { useBrowseInput } from '../../useBrowse';
import { hourMs, type TimeSpan } from '../programmes';
import { CH_HEIGHT, SIDEBAR_W, toOffset } from './geometry';

interface TimeAxisProps {
  readonly day: TimeSpan;
  readonly clock: Store<number>;
  readonly rowCount: number;
}

/**
 * A part of an hour at the end gets a mark too: a span of 23.5 hours gives 24 marks.
 */
const listHours = ({ start, stop }: TimeSpan) =>
  Array.from({ length: Math.ceil((stop - start) / hourMs) }, (_, hour) => start + hour * hourMs);

/** The hours of the day, and the line that marks the present across all rows. */
export const TimeAxis = memo(function TimeAxis({ day, clock, rowCount }: TimeAxisProps) {
  const t = useBrowseInput((input) => input.t);
  // This offset counts from the start of the day. 90 minutes into the day it is 756 pixels, and
  // the line adds `SIDEBAR_W` to clear the channel column, which makes 976.
  const nowOffset = useStore(clock, (now) => toOffset(day, now));
  return (
    <>
      <div className="tv-guide__axis">
        <div className="tv-guide__corner" />
        <div className="tv-guide__hours">
          {listHours(day).map((time) => (
            <span key={time} className="tv-guide__hour" style={{ left: toOffset(day, time) }}>
              {padTwoDigits(new Date(time).getHours())}:00
            </span>
          ))}
          <span className="tv-guide__now-label" style={{ left: nowOffset }}>
            {t('tvGuide.timeline.now')}
          </span>
        </div>
      </div>
      <div
        className="tv-guide__now-line"
        style={{ left: SIDEBAR_W + nowOffset, height: rowCount * CH_HEIGHT }}
      />
    </>
  );
});
