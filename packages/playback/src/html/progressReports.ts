import type { PlaybackProgressSnapshot, PlaybackSession } from '../contracts';
import { createPlaybackProgressSnapshot } from '../progress';

const playbackCommitStepSeconds = 15;

/** True once a film has played `playbackCommitStepSeconds` since the last report. Never true for a channel. */
const shouldEmitProgress = (lastCommittedTime: number, nextTime: number, isLive: boolean) =>
  !isLive && nextTime >= lastCommittedTime + playbackCommitStepSeconds;

export interface ProgressReports {
  /** Returns the result of the last `read`, even if the video has failed or was removed since then. */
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
    // Without loaded media `currentTime` is 0, and would overwrite the film's position in the history.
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
