import type { PlaybackProgressSnapshot, PlaybackSession } from '../contracts';
import { createPlaybackProgressSnapshot } from '../progress';

const playbackCommitStepSeconds = 15;

/** A film is reported every so many seconds, a channel never. */
const shouldEmitProgress = (lastCommittedTime: number, nextTime: number, isLive: boolean) =>
  !isLive && nextTime >= lastCommittedTime + playbackCommitStepSeconds;

export interface ProgressReports {
  /** The snapshot read last; it outlasts a source that has failed or gone. */
  getLast(): PlaybackProgressSnapshot;
  getLastCommittedTime(): number;
  read(): PlaybackProgressSnapshot;
  commitProgress(): void;
  commitIfDue(): void;
}

export const createStartSnapshot = (session: PlaybackSession) =>
  createPlaybackProgressSnapshot(session.resumePosition, session.sourceReference.playbackDuration);

export function createProgressReports(
  video: HTMLVideoElement,
  session: PlaybackSession,
  emitProgress: (snapshot: PlaybackProgressSnapshot) => void,
): ProgressReports {
  let last = createStartSnapshot(session);
  let lastCommittedTime = last.currentTime;

  const read = () => {
    // An element without media stands at 0, which would erase the position that the film has in history.
    if (video.readyState > 0 || video.currentTime > 0)
      last = createPlaybackProgressSnapshot(video.currentTime, video.duration, video.ended);
    return last;
  };
  const commitProgress = () => {
    lastCommittedTime = read().currentTime;
    emitProgress(last);
  };

  return {
    getLast: () => last,
    getLastCommittedTime: () => lastCommittedTime,
    read,
    commitProgress,
    commitIfDue() {
      if (shouldEmitProgress(lastCommittedTime, read().currentTime, session.isLive)) commitProgress();
    },
  };
}
