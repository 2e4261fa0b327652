import type { PlaybackProgressSnapshot, PlaybackSession } from '../contracts';
import { createPlaybackProgressSnapshot } from '../progress';

const playbackCommitStepSeconds = 15;

export interface ProgressReports {
  /** The snapshot read last; it outlasts a source that has failed or gone. */
  getLast(): PlaybackProgressSnapshot;
  getLastReportedTime(): number;
  read(): PlaybackProgressSnapshot;
  report(): void;
  /** A film is reported every so many seconds, a channel never. */
  reportIfDue(): void;
}

export const createStartSnapshot = (session: PlaybackSession) =>
  createPlaybackProgressSnapshot(session.resumePosition, session.sourceReference.playbackDuration);

export function createProgressReports(
  video: HTMLVideoElement,
  session: PlaybackSession,
  emitProgress: (snapshot: PlaybackProgressSnapshot) => void,
): ProgressReports {
  let last = createStartSnapshot(session);
  let lastReportedTime = last.currentTime;

  const read = () => {
    // An element without media stands at 0, which would erase the position that the film has in history.
    if (video.readyState > 0 || video.currentTime > 0)
      last = createPlaybackProgressSnapshot(video.currentTime, video.duration, video.ended);
    return last;
  };
  const report = () => {
    lastReportedTime = read().currentTime;
    emitProgress(last);
  };

  return {
    getLast: () => last,
    getLastReportedTime: () => lastReportedTime,
    read,
    report,
    reportIfDue() {
      const { currentTime } = read();
      if (!session.isLive && currentTime >= lastReportedTime + playbackCommitStepSeconds) report();
    },
  };
}
