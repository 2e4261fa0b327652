import { setTimeout as delay } from 'node:timers/promises';
import type { DownloadTaskAnswer, RecordingStartRequest, RecordingStopAnswer } from '@qelvo/bridge';
import type { DesktopDownloadManager } from '../downloads/DesktopDownloadManager';
import type { MpvPlayer } from './nativeModule';

export type RecordingCoordinator = Pick<DesktopDownloadManager, 'prepareRecording' | 'finalizeRecording'>;

export const recordingUnavailable = { ok: false, errorCode: 'recording-unavailable' } as const;

/** Closing takes milliseconds, unless the disk hangs. */
const closeLimitMs = 5000;

// libmpv refuses a packet with a wrong time stamp in the same words as one that finds the disk full. Broadcasts
// have such packets now and then; only about a second's worth in a row means that the recording is lost.
const lostPacketMessage = 'Failed writing packet';
const mostLostPackets = 50;
const forgetLossesAfterMs = 15_000;

// A file holds the tracks that were chosen at its start. When another is chosen, libmpv closes the file, whole,
// and calls that a failure.
const newTrackMessage = 'New stream appeared';

interface Recording {
  readonly taskId: string;
  readonly request: RecordingStartRequest;
  hasFailed: boolean;
  hasNewTrack: boolean;
  lostPackets: number;
  lastLossAt: number;
  /** Settles when the player says that it has closed the file. */
  readonly closed: Promise<true>;
  readonly markClosed: () => void;
  /** From the moment the player was told to stop: whether it closed the file in time. */
  closing?: Promise<boolean>;
  finishing?: Promise<RecordingStopAnswer>;
}

/** The live recordings of one session, one at a time. The player writes the file, the coordinator keeps the task. */
export class SessionRecorder {
  private recording: Recording | null = null;
  private isSessionOver = false;

  constructor(
    private readonly player: Pick<MpvPlayer, 'setStreamRecord'>,
    private readonly coordinator: RecordingCoordinator,
  ) {}

  async start(request: RecordingStartRequest): Promise<DownloadTaskAnswer> {
    if (this.recording) return recordingUnavailable;
    const prepared = await this.coordinator.prepareRecording(request);
    if (!prepared.ok) return prepared;
    const { taskId, outputPath, task } = prepared;
    // While the file was being prepared the session may have ended, or another recording begun.
    if (this.isSessionOver || this.recording || this.player.setStreamRecord(outputPath) !== true)
      return this.coordinator.finalizeRecording(taskId, 'recording-failed');
    this.recording = createRecording(taskId, request);
    return { ok: true, task };
  }

  async stop(): Promise<RecordingStopAnswer> {
    const { recording } = this;
    if (!recording || recording.closing) return recordingUnavailable;
    // A file that is still open has no final size yet.
    if (!(await this.closeFile(recording))) recording.hasFailed = true;
    return this.finish(recording);
  }

  /** The task is finished after the player has ended, because then the file is closed whatever happened. */
  async endWith(endPlayer: () => Promise<void>) {
    this.isSessionOver = true;
    const { recording } = this;
    if (recording) await this.closeFile(recording);
    await endPlayer();
    if (recording) await this.finish(recording);
  }

  /** Takes every event of the native module. */
  handleEvent({ type, level, prefix, message, failed }: Readonly<Record<string, unknown>>) {
    const { recording } = this;
    if (!recording) return;
    if (type === 'log' && prefix === 'recorder' && level !== 'warn')
      noteWriteError(recording, String(message));
    if (type === 'log' && String(message).startsWith(newTrackMessage)) recording.hasNewTrack = true;
    if (type === 'recording-closed') {
      recording.hasFailed ||= failed === true && !recording.hasNewTrack;
      recording.markClosed();
      if (recording.hasNewTrack) return void this.goOnInNewFile(recording);
    }
    const isOver = type === 'recording-closed' || type === 'ended' || type === 'error';
    if (isOver || recording.hasFailed) void this.stop();
  }

  private async goOnInNewFile({ request }: Recording) {
    const { ok } = await this.stop();
    if (ok && !this.isSessionOver) await this.start(request);
  }

  private closeFile(recording: Recording) {
    recording.closing ??=
      this.player.setStreamRecord('') === true
        ? Promise.race([recording.closed, delay(closeLimitMs, false, { ref: false })])
        : Promise.resolve(false);
    return recording.closing;
  }

  private finish(recording: Recording) {
    recording.finishing ??= this.coordinator
      .finalizeRecording(recording.taskId, recording.hasFailed ? 'recording-failed' : undefined)
      .finally(() => {
        this.recording = null;
      });
    return recording.finishing;
  }
}

function createRecording(taskId: string, request: RecordingStartRequest): Recording {
  let markClosed = () => {};
  const closed = new Promise<true>((resolve) => {
    markClosed = () => resolve(true);
  });
  return {
    taskId,
    request,
    hasFailed: false,
    hasNewTrack: false,
    lostPackets: 0,
    lastLossAt: 0,
    closed,
    markClosed,
  };
}

function noteWriteError(recording: Recording, message: string) {
  const now = Date.now();
  recording.lostPackets = now - recording.lastLossAt > forgetLossesAfterMs ? 1 : recording.lostPackets + 1;
  recording.lastLossAt = now;
  recording.hasFailed ||= !message.startsWith(lostPacketMessage) || recording.lostPackets > mostLostPackets;
}
