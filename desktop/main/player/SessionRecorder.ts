import { setTimeout as delay } from 'node:timers/promises';
import type { DownloadTaskAnswer, RecordingStartRequest, RecordingStopAnswer } from '@qelvo/bridge';
import type { DesktopDownloadManager } from '../downloads/DesktopDownloadManager';
import { longestClockStepSeconds } from '../downloads/recordedClock';
import type { MpvPlayer } from './nativeModule';
import { createErrorCounter } from './recordingErrors';

export type RecordingCoordinator = Pick<DesktopDownloadManager, 'prepareRecording' | 'finalizeRecording'>;

export const recordingUnavailable = { ok: false, errorCode: 'recording-unavailable' } as const;

/** Closing a recorded file takes milliseconds. If it takes longer than this, the disk hangs. */
const closeLimitMs = 5000;

interface Recording {
  readonly taskId: string;
  hasFailed: boolean;
  /**
   * Where the next file begins: at the picture that the user sees, or after all data that the player has
   * already read ahead. Null while this file can continue.
   */
  next: 'picture' | 'now' | null;
  readonly countError: ReturnType<typeof createErrorCounter>;
  /** Settles when the player says that it has closed the file. */
  readonly closed: Promise<true>;
  readonly markClosed: () => void;
  /**
   * Undefined until the player is told to stop recording. Resolves to true if the file was closed in time.
   */
  closing?: Promise<boolean>;
  finishing?: Promise<RecordingStopAnswer>;
}

/**
 * Records the stream of one playback session. `player` writes the file, and `coordinator` shows it in the
 * list of downloads.
 */
export class SessionRecorder {
  /**
   * The user's request to record; null once the user has ended it or it has failed. One request can produce
   * several files, one after another, and `recording` is the file that is being written.
   */
  private wanted: RecordingStartRequest | null = null;
  private recording: Recording | null = null;
  /** Settles when the newest file is open or couldn't be opened. */
  private opening: Promise<unknown> = Promise.resolve();
  private isSessionOver = false;
  private position = Number.NaN;

  constructor(
    private readonly player: Pick<MpvPlayer, 'setStreamRecord'>,
    private readonly coordinator: RecordingCoordinator,
  ) {}

  async start(request: RecordingStartRequest): Promise<DownloadTaskAnswer> {
    if (this.wanted || this.recording) return recordingUnavailable;
    this.wanted = request;
    return this.openFile(request);
  }

  /** Continues a recording after a lost connection, when a new session replaces the old one. */
  goOnFrom({ wanted }: SessionRecorder) {
    if (wanted) void this.start(wanted);
  }

  async stop(): Promise<RecordingStopAnswer> {
    this.wanted = null;
    // A new file of the same recording may be opening at this moment.
    await this.opening;
    return this.endFile();
  }

  private async openFile(request: RecordingStartRequest, isFromNow = false): Promise<DownloadTaskAnswer> {
    const opening = this.tryFile(request, isFromNow);
    this.opening = opening;
    const answer = await opening;
    if (!answer.ok) this.wanted = null;
    return answer;
  }

  private async tryFile(request: RecordingStartRequest, isFromNow: boolean): Promise<DownloadTaskAnswer> {
    const prepared = await this.coordinator.prepareRecording(request);
    if (!prepared.ok) return prepared;
    const { taskId, outputPath, task } = prepared;
    // While the file was being prepared the session may have ended, or another recording begun.
    if (this.isSessionOver || this.recording || this.player.setStreamRecord(outputPath, isFromNow) !== true)
      return this.coordinator.finalizeRecording(taskId, 'recording-failed');
    this.recording = createRecording(taskId);
    return { ok: true, task };
  }

  private async endFile(): Promise<RecordingStopAnswer> {
    const { recording } = this;
    if (!recording) return recordingUnavailable;
    // A file that wasn't closed in time has no final size yet, so its recording counts as failed.
    if (!(await this.closeFile(recording))) recording.hasFailed = true;
    return this.finish(recording);
  }

  /** Finishes the recording only after the player has ended, because then its file is certainly closed. */
  async endWith(endPlayer: () => Promise<void>) {
    this.isSessionOver = true;
    const { recording } = this;
    if (recording) await this.closeFile(recording);
    await endPlayer();
    if (recording) await this.finish(recording);
  }

  /** Must be called with every event of the native module. */
  handleEvent({ type, level, prefix, message, failed, currentTime }: Readonly<Record<string, unknown>>) {
    const { recording, position } = this;
    // libmpv reports 0 while it looks for its position in a new part of the stream.
    if (type === 'progress') this.position = Number(currentTime) || position;
    if (!recording) return;
    if (this.position - position > longestClockStepSeconds) recording.next = 'picture';
    if (type === 'log' && level !== 'warn') {
      const result = recording.countError(prefix, String(message));
      if (result === 'failure') recording.hasFailed = true;
      else recording.next = result ?? recording.next;
    }
    if (type === 'recording-closed') {
      recording.hasFailed ||= failed === true && !recording.next;
      recording.markClosed();
    }
    if (recording.closing) return;
    const isOver = type === 'recording-closed' || type === 'ended' || type === 'error';
    if (recording.next) void this.goOnInNewFile(recording);
    else if (isOver || recording.hasFailed) void this.endFile();
  }

  private async goOnInNewFile({ next }: Recording) {
    const { ok } = await this.endFile();
    if (ok && this.wanted && !this.isSessionOver) await this.openFile(this.wanted, next === 'now');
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
      .then((answer) => {
        // After a failure no further file is begun. The user sees the failed task in the list of downloads.
        if (!answer.ok) this.wanted = null;
        return answer;
      })
      .finally(() => {
        this.recording = null;
      });
    return recording.finishing;
  }
}

function createRecording(taskId: string): Recording {
  let markClosed = () => {};
  const closed = new Promise<true>((resolve) => {
    markClosed = () => resolve(true);
  });
  return {
    taskId,
    hasFailed: false,
    next: null,
    countError: createErrorCounter(),
    closed,
    markClosed,
  };
}
