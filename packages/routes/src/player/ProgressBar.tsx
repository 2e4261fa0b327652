/*
 * Draws the elapsed and the total time around a bar, and turns presses and arrow keys into seeks.
 * A press is measured against the track and sent as a target through `onSeekTo`, while Left and
 * Right send a signed step through `onSeekBy`. No position is kept here, so the bar moves only
 * when new `progress` comes in.
 */
import type { Translator } from '@qelvo/i18n';
import { formatPlaybackClock, type PlaybackProgressSnapshot } from '@qelvo/playback';
import { consumeModalKeyboardEvent, resolveDirectionFromKeyboard } from '@qelvo/shell';
import { type KeyboardEvent, type PointerEvent, useRef } from 'react';
import { fadingClass } from './fadingClass';
import { reportInteraction, reportQuietInteraction } from './interaction';
import { type PlaybackSeek, resolvePlaybackPointerSeekTarget, seekStepSeconds } from './seeking';

interface ProgressBarProps {
  readonly progress: PlaybackProgressSnapshot;
  readonly isVisible: boolean;
  readonly onSeekBy: (seconds: number) => void;
  readonly onSeekTo: (seek: PlaybackSeek) => void;
  readonly t: Translator;
}

/** Shows how far a film has played. The person can seek with a click on the bar or with the arrow keys. */
export function ProgressBar({ progress, isVisible, onSeekBy, onSeekTo, t }: ProgressBarProps) {
  // Points to the track and not to the whole slider, which also holds the two clock texts and
  // would give a wrong width for a press.
  const trackRef = useRef<HTMLDivElement>(null);
  const { currentTime, duration } = progress;
  const elapsed = formatPlaybackClock(currentTime);
  const total = formatPlaybackClock(duration);
  // Kept from 0 to 1, so that the bar can't outgrow its track: 30 of 120 seconds gives 0.25, and
  // 130 of 120 gives 1. A missing or zero duration gives an empty bar instead of a division by
  // zero.
  const ratio = duration ? Math.min(Math.max(currentTime / duration, 0), 1) : 0;

  function seekToPointer(event: PointerEvent<HTMLElement>) {
    const track = trackRef.current?.getBoundingClientRect();
    const seek =
      event.button === 0 &&
      track &&
      resolvePlaybackPointerSeekTarget({
        clientX: event.clientX,
        trackLeft: track.left,
        trackWidth: track.width,
        currentTime,
        duration,
      });
    // Any button but the main one, or a press without a target, leaves the event to others.
    if (!seek) return;
    event.preventDefault();
    event.stopPropagation();
    // Focuses by hand, since a cancelled press may not move the focus. Arrow keys then work on the
    // bar straight after a click.
    event.currentTarget.focus();
    onSeekTo(seek);
    reportQuietInteraction();
  }

  function seekByArrow(event: KeyboardEvent) {
    const direction = resolveDirectionFromKeyboard(event);
    // Up, Down and other keys are not consumed, so handlers further out still get them.
    if (direction !== 'left' && direction !== 'right') return;
    consumeModalKeyboardEvent(event);
    onSeekBy(direction === 'left' ? -seekStepSeconds : seekStepSeconds);
  }

  return (
    <div
      className={fadingClass('app-playback__progress', isVisible)}
      role="slider"
      tabIndex={0}
      data-sn-focusable={isVisible}
      aria-label={t('tv.playback.progress.label')}
      aria-valuemin={0}
      aria-valuemax={duration ?? 100}
      aria-valuenow={currentTime}
      aria-valuetext={`${elapsed} / ${total}`}
      onFocus={reportInteraction}
      onPointerDown={seekToPointer}
      onKeyDown={seekByArrow}
    >
      <span>{elapsed}</span>
      <div className="app-playback__progress-track" ref={trackRef}>
        <span style={{ width: `${ratio * 100}%` }} />
      </div>
      <span>{total}</span>
    </div>
  );
}
