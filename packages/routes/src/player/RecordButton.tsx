/*
 * Starts or stops the recording of the session that plays. Whether it records is read from the
 * download tasks at each render, so the button also follows a recording that starts or ends
 * elsewhere. Only the busy state is kept here, and it covers the time between a press and the
 * answer.
 */
import type { Translator } from '@qelvo/i18n';
import { normalizeHostTitle, type PlaybackSession } from '@qelvo/playback';
import { useDesktopDownloads } from '@qelvo/shell';
import { useState } from 'react';
import { ControlButton } from './ControlButton';

interface RecordButtonProps {
  readonly session: PlaybackSession;
  /** What is on now, where a guide tells. */
  readonly programTitle: string | null;
  readonly isFocusable: boolean;
  readonly t: Translator;
}

/** Records the channel that plays. */
export function RecordButton({ session, programTitle, isFocusable, t }: RecordButtonProps) {
  const { available, snapshot, startRecording, stopRecording } = useDesktopDownloads();
  const [isBusy, setBusy] = useState(false);
  // Stands below the hooks, because React needs the same hooks in the same order at each render.
  if (!available) return null;

  // All three must match. A recording of another session, or a task of this one with another
  // status, leaves the button at "start".
  const isRecording = snapshot.tasks.some(
    ({ mediaKind, status, recordingSessionId }) =>
      mediaKind === 'recording' && status === 'recording' && recordingSessionId === session.id,
  );

  async function toggle() {
    setBusy(true);
    // Failures are reported by the downloads themselves.
    if (isRecording) await stopRecording(session.id);
    else
      await startRecording({
        sessionId: session.id,
        referenceId: session.sourceReference.id,
        providerId: session.providerId,
        programTitle,
        channelTitle: normalizeHostTitle(session.title),
        imageUrl: session.imageUrl,
      });
    setBusy(false);
  }

  return (
    <ControlButton
      className={`app-playback__control-quick${isRecording ? ' app-playback__record-button--active' : ''}`}
      label={t(isRecording ? 'desktop.recording.action.stop' : 'desktop.recording.action.start')}
      isFocusable={isFocusable}
      isPressed={isRecording}
      isBusy={isBusy}
      onPress={toggle}
    >
      <span className="app-playback__record-glyph" />
    </ControlButton>
  );
}
