/*
 * Draws one download or recording with its picture, texts and buttons. The task alone decides
 * which buttons there are, and a click either runs the action at once or first waits for the
 * parent's access check. The row keeps no state of its own: it shows a change when the parent
 * passes a new task.
 */
import type { DownloadTask } from '@qelvo/bridge';
import type { Translator } from '@qelvo/i18n';
import { fillText, type Locale } from '@qelvo/i18n';
import { resolvePictureUrl } from '@qelvo/library';
import { TvIcon, useDesktopDownloads } from '@qelvo/shell';
import type { CSSProperties } from 'react';
import { formatTaskDate, formatTaskProgress, statusLabel } from './format';
import { resolveTaskActions } from './taskActions';

interface TaskRowProps {
  readonly task: DownloadTask;
  readonly t: Translator;
  readonly locale: Locale;
  /**
   * Asks for the PIN if the download is locked, or if the folder contains a locked one. Resolves to true if the
   * person may open the file or folder.
   */
  readonly ensureAccess: (task: DownloadTask, opens: 'file' | 'folder') => Promise<boolean>;
  /**
   * Only reports the wish; the parent asks for confirmation and deletes.
   */
  readonly onRequestDelete: (task: DownloadTask) => void;
}

export function TaskRow({ task, t, locale, ensureAccess, onRequestDelete }: TaskRowProps) {
  const downloads = useDesktopDownloads();
  // The kind stays the same after a recording has ended, whereas the status "recording" holds only
  // while it runs. The label and the logo style therefore go by the kind, and the delete button,
  // which is missing during a recording, goes by the status.
  const isRecording = task.mediaKind === 'recording';
  // Without a URL the frame is still drawn, because the progress bar lies in it, too.
  const pictureUrl = resolvePictureUrl(task.imageUrl);
  return (
    <div
      className={`desktop-download-row tv-row desktop-download-row--${task.status}`}
      data-task-id={task.id}
    >
      <span className="desktop-download-row__picture">
        {pictureUrl && (
          <img
            className={isRecording ? 'is-logo' : undefined}
            src={pictureUrl}
            alt=""
            loading="lazy"
            // Hides a picture that can't be loaded, for example without an internet connection.
            onError={({ currentTarget }) => currentTarget.style.setProperty('visibility', 'hidden')}
          />
        )}
        {task.status !== 'completed' && <TaskProgressBar task={task} />}
      </span>
      <span className="desktop-download-row__copy">
        <span className="desktop-download-row__name">
          {isRecording && <span className="desktop-download-row__type">{t('desktop.recording.type')}</span>}
          <strong>{task.title}</strong>
          {task.subtitle && <span>{task.subtitle}</span>}
        </span>
        <span className="desktop-download-row__state">
          <b>{statusLabel(task, t)}</b>
          {task.status === 'completed' ? (
            <CompletedDetails task={task} t={t} locale={locale} />
          ) : (
            formatTaskProgress(task, locale, t)
          )}
        </span>
      </span>
      <span className="desktop-download-row__actions">
        {resolveTaskActions(task).map(({ labelKey, icon, run, opens, isStop }) => (
          <button
            key={labelKey}
            type="button"
            className={`tv-icon-button${isStop ? ' tv-icon-button--stop' : ''}`}
            aria-label={t(labelKey)}
            title={t(labelKey)}
            onClick={async () => {
              // Actions without `opens`, such as pausing, skip the check. If access is refused,
              // the check resolves to false and nothing runs.
              if (!opens || (await ensureAccess(task, opens))) run(downloads);
            }}
          >
            <TvIcon name={icon} />
          </button>
        ))}
        {task.status !== 'recording' && (
          <button
            type="button"
            className="tv-icon-button"
            aria-label={t('desktop.download.action.delete')}
            title={t('desktop.download.action.delete')}
            onClick={() => onRequestDelete(task)}
          >
            <TvIcon name="trash" />
          </button>
        )}
      </span>
    </div>
  );
}

/**
 * Drawn for every status but "completed", so it also has to suit tasks that are waiting, paused or
 * failed.
 */
function TaskProgressBar({ task: { status, progress } }: { readonly task: DownloadTask }) {
  // A null progress means that the share is unknown. The bar shows this only while data is coming
  // in; a queued or paused task without a known share gets a bar at 0% instead.
  const isIndeterminate = progress === null && (status === 'downloading' || status === 'recording');
  // The style sheet gets the share as a custom property, so 0.426 is passed on as 43%. The cast is
  // needed because React's style type doesn't know such properties.
  const style = { '--desktop-download-progress': `${Math.round((progress ?? 0) * 100)}%` } as CSSProperties;
  const modifier = isIndeterminate ? ' desktop-download-row__progress--indeterminate' : '';
  return <span className={`desktop-download-row__progress${modifier}`} style={style} />;
}

/**
 * The date has a different meaning for each kind: a recording shows when it was created, as its
 * start, and a download shows when it was last updated.
 */
function CompletedDetails({ task, t, locale }: Pick<TaskRowProps, 'task' | 't' | 'locale'>) {
  const { fileName, createdAt, updatedAt } = task;
  const isRecording = task.mediaKind === 'recording';
  // A function, so that the text is only put together for recordings.
  const startedAt = () =>
    fillText(t('desktop.recording.startedAt'), { date: formatTaskDate(createdAt, locale) });
  // Without a file name only the date is left. The tooltip has the bare name even for a recording,
  // whose visible text is built from a message around it.
  return (
    <>
      {fileName && (
        <span className="desktop-download-row__file" title={fileName}>
          {isRecording ? fillText(t('desktop.recording.fileName'), { fileName }) : fileName}
        </span>
      )}
      {isRecording ? startedAt() : formatTaskDate(updatedAt, locale)}
    </>
  );
}
