/*
 * Puts the full guide together: a toolbar with a close button, the header with the preview, and
 * the grid. One focus object, created per mount, links them: the grid moves its selection and the
 * header reads it. Activating a cell calls `play`, which first takes the preview away and then
 * starts the archive or the live channel. Closing is only requested, through an app event.
 */
import {
  consumeModalKeyboardEvent,
  getKeyCode,
  isBackKeyEvent,
  sendAppEvent,
  TvIcon,
  useStore,
} from '@qelvo/shell';
import { type KeyboardEvent, useRef, useState } from 'react';
import { flushSync } from 'react-dom';
import { useBrowse, useBrowseInput } from '../useBrowse';
import { hasEnded } from './channels';
import { GuideHeader } from './GuideHeader';
import { GuideGrid } from './grid/GuideGrid';
import { createGridFocus, selectProgrammes } from './grid/gridFocus';
import type { GuideCell } from './grid/moves';

const remoteBackKeys = ['GoBack', 'XF86Back'];

const close = () => sendAppEvent('qelvo:epg-close-request');

function handleKeyDown(event: KeyboardEvent) {
  // Other keys pass through untouched, and a key that means "back" is consumed so that it doesn't
  // also act on what lies behind the guide.
  if (!isBackKeyEvent(event.key, getKeyCode(event)) && !remoteBackKeys.includes(event.key)) return;
  consumeModalKeyboardEvent(event);
  close();
}

function OpenGuide() {
  const { fullGuide, flow } = useBrowse();
  const t = useBrowseInput((input) => input.t);
  const gridRef = useRef<HTMLDivElement>(null);
  // The state initializer runs once per mount, so the selection outlives renders. The grid is
  // passed as a function because its element doesn't exist yet at this point.
  const [focus] = useState(() => createGridFocus(fullGuide.state, () => gridRef.current));
  const [isStartingPlayback, setStartingPlayback] = useState(false);

  async function play({ row, index }: GuideCell) {
    const guide = fullGuide.state.get();
    const channel = guide.fullEpgChannels[row];
    // Undefined in a row without programmes, and the channel is then played live.
    const entry = selectProgrammes(guide, row)[index]?.entry;
    if (!channel || isStartingPlayback) return;
    // The preview must close its stream before the player opens one: many accounts allow only one at a time.
    flushSync(() => setStartingPlayback(true));
    await (entry && channel.hasCatchup && hasEnded(entry)
      ? flow.handlePlayProgram(channel, entry)
      : flow.handlePlayChannel(channel));
    setStartingPlayback(false);
  }

  const closeLabel = t('tv.playback.epg.close');
  return (
    // biome-ignore lint/a11y/noStaticElementInteractions: the keys are those of the buttons inside
    <div className="tv-guide" onKeyDown={handleKeyDown}>
      <div className="tv-guide__toolbar">
        <button
          type="button"
          className="tv-round-button"
          aria-label={closeLabel}
          title={closeLabel}
          onClick={close}
        >
          <TvIcon name="arrow-left" />
        </button>
      </div>
      <GuideHeader selection={focus.selection} isStartingPlayback={isStartingPlayback} />
      <GuideGrid gridRef={gridRef} focus={focus} onActivate={play} />
    </div>
  );
}

/** The full programme guide, with a row for each channel. The `key` resets it when its playlist changes. */
export function TvGuideView() {
  // A new playlist mounts `OpenGuide` afresh, with a new focus object and no playback starting. A
  // reload of the same playlist keeps both.
  const sourceKey = useStore(useBrowse().fullGuide.state, (state) => state.sourceKey);
  return <OpenGuide key={sourceKey} />;
}
