/*
 * Shows what the guide's selection points at: the channel's logo and name, the programme's title,
 * times and description, and a moving preview. The selection holds only a row and a programme
 * index, which are looked up in the full guide's state, so the header follows both a move of the
 * selection and the arrival of programmes. The preview gets a channel only when the parental lock
 * allows it, no player is open and no playback is starting.
 */
import type { Asset } from '@qelvo/library';
import { type Store, useLoaded, useStore } from '@qelvo/shell';
import { useCallback } from 'react';
import { ChannelLogo } from '../../cards/ChannelLogo';
import { useBrowse, useBrowseInput, useBrowseValue } from '../useBrowse';
import { fmt } from './grid/clock';
import { type GuideSelection, selectProgrammes } from './grid/gridFocus';
import { GuidePreview } from './preview/GuidePreview';

interface GuideHeaderProps {
  readonly selection: Store<GuideSelection>;
  /** True while a playback is starting and its player isn't open yet. */
  readonly isStartingPlayback: boolean;
}

/** Returns true if the parental lock forbids the preview, and also while that isn't known yet. */
function useIsPreviewBlocked(channel: Asset | null): boolean {
  const { gate } = useBrowse();
  const revision = useStore(gate.revision, (current) => current);
  // The callback doesn't read `revision`, but listing it gives a new function when the gate's
  // revision changes, so that the lock is asked again. The result is the id of the allowed channel
  // instead of a boolean, which ties the answer to its channel.
  const readAllowedId = useCallback(
    async () => (channel && (await gate.mayPreview(channel)) ? channel.id : null),
    [gate, channel, revision],
  );
  // After a move from a1 to a2, `allowedId` can still be 'a1'. It differs from 'a2', so a2 stays
  // blocked until its own answer arrives.
  const allowedId = useLoaded(readAllowedId, '[epg] lock of the preview not read').value;
  return useBrowseValue(() => gate.isPassiveLoadBlockedForItem(channel)) || allowedId !== channel?.id;
}

/** The selected channel and programme, and the channel's preview. */
export function GuideHeader({ selection, isStartingPlayback }: GuideHeaderProps) {
  const guide = useBrowse().fullGuide.state;
  const t = useBrowseInput((input) => input.t);
  const { row, programmeIndex } = useStore(selection, (state) => state);
  const channel = useStore(guide, (state) => state.fullEpgChannels[row] ?? null);
  // Undefined while the row has no programme at this index. The title then says that no guide is
  // available, and the time is left out.
  const programme = useStore(guide, (state) => selectProgrammes(state, row)[programmeIndex]);
  const isPlayerOpen = useBrowseInput((input) => input.activePlaybackReferenceId !== null);
  const isBlocked = useIsPreviewBlocked(channel);

  return (
    <div className="tv-guide__header">
      <div className="tv-guide__now-playing">
        {channel && (
          <>
            <span className="tv-guide__logo">
              <ChannelLogo key={channel.id} channel={channel} />
            </span>
            <span className="tv-guide__channel-name">{channel.name}</span>
          </>
        )}
        <strong className="tv-guide__title">
          {programme ? programme.entry.title || '-' : t('tv.browse.guide.unavailable')}
        </strong>
        {programme && (
          <span className="tv-guide__time">
            {fmt(programme.start)} – {fmt(programme.stop)}
          </span>
        )}
      </div>
      <p className="tv-guide__description">{programme?.entry.description}</p>
      <GuidePreview channel={isBlocked || isPlayerOpen || isStartingPlayback ? null : channel} />
    </div>
  );
}
