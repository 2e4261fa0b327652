import { warn } from '@qelvo/common';
import { appLibraryDatabase } from '@qelvo/library';
import { normalizeHostTitle, type PlaybackSession } from '@qelvo/playback';
import { rememberLockHolders, useDesktopDownloads } from '@qelvo/shell';
import { useState } from 'react';

export interface LiveRecording {
  readonly isRecording: boolean;
  readonly isBusy: boolean;
  /** Stops the recording, or starts one that is named after `programTitle`. */
  toggle(programTitle: string): Promise<void>;
}

/** Every recording needs a provider id. A favourite channel has none, so the active provider's id is used. */
async function resolveProviderId({ providerId }: PlaybackSession) {
  try {
    return providerId || ((await appLibraryDatabase.providers.getActive())?.id ?? '');
  } catch (error) {
    warn('[playback] active provider not read', error);
    return '';
  }
}

/** Returns null when the channel can't be recorded. `useDesktopDownloads` shows the errors of a recording. */
export function useLiveRecording(session: PlaybackSession): LiveRecording | null {
  const { available, snapshot, startRecording, stopRecording } = useDesktopDownloads();
  const [isBusy, setBusy] = useState(false);
  if (!available || !session.isLive) return null;

  const isRecording = snapshot.tasks.some(
    ({ mediaKind, status, recordingSessionId }) =>
      mediaKind === 'recording' && status === 'recording' && recordingSessionId === session.id,
  );

  async function start(programTitle: string) {
    void rememberLockHolders(session.sourceReference);
    return startRecording({
      playbackSessionId: session.id,
      referenceId: session.sourceReference.id,
      providerId: await resolveProviderId(session),
      programTitle: programTitle.trim() ? normalizeHostTitle(programTitle) : null,
      channelTitle: normalizeHostTitle(session.title),
      imageUrl: session.imageUrl,
    });
  }

  return {
    isRecording,
    isBusy,
    async toggle(programTitle) {
      setBusy(true);
      await (isRecording ? stopRecording(session.id) : start(programTitle));
      setBusy(false);
    },
  };
}
