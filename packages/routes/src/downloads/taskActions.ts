import type { DownloadTask } from '@qelvo/bridge';
import type { MessageKey } from '@qelvo/i18n';
import type { DesktopDownloads, IconName } from '@qelvo/shell';

export interface TaskAction {
  readonly labelKey: MessageKey;
  readonly icon: IconName;
  readonly run: (downloads: DesktopDownloads) => void;
  /** What `run` opens. The PIN is asked first if the download is locked, or any download in the folder. */
  readonly opens?: 'file' | 'folder';
  readonly isStop?: boolean;
}

const isMac = () => window.qelvoDesktop?.platform === 'darwin';

/** Returns the actions that a task's state allows, apart from deleting the task. */
export function resolveTaskActions(task: DownloadTask): readonly TaskAction[] {
  const { id, status, recordingSessionId } = task;
  if (status === 'completed') {
    return [
      {
        labelKey: 'desktop.download.action.play',
        icon: 'play-fill',
        run: ({ playTask }) => playTask(task),
        opens: 'file',
      },
      {
        labelKey: `desktop.download.action.${isMac() ? 'revealFinder' : 'revealExplorer'}`,
        icon: 'folder',
        run: ({ reveal }) => void reveal(id),
        opens: 'folder',
      },
    ];
  }
  if (status === 'recording' && recordingSessionId) {
    return [
      {
        labelKey: 'desktop.recording.action.stop',
        icon: 'stop',
        isStop: true,
        run: ({ stopRecording }) => void stopRecording(recordingSessionId),
      },
    ];
  }
  if (status === 'queued' || status === 'downloading') {
    return [
      { labelKey: 'desktop.download.action.pause', icon: 'pause-fill', run: ({ pause }) => void pause(id) },
    ];
  }
  // A recording can't be continued, because the rest of the live programme is over.
  if (task.mediaKind === 'recording') return [];
  const labelKey = `desktop.download.action.${status === 'failed' ? 'retry' : 'resume'}` as const;
  return [{ labelKey, icon: 'retry', run: ({ resume }) => void resume(id) }];
}
