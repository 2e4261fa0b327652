/*
 * Shows downloads and recordings in groups, filtered from the current snapshot of the desktop
 * downloads. A row asks this screen for access before it opens a file or folder, and reports a
 * wish to delete, which opens the dialog. The dialog hands the task's id to `deleteTask`; no list
 * is changed here, so a row goes away once a snapshot arrives without its task.
 */
import type { DownloadStatus, DownloadTask } from '@qelvo/bridge';
import type { MessageKey, Translator } from '@qelvo/i18n';
import { fillText } from '@qelvo/i18n';
import {
  ActionDialog,
  buildDownloadSourceReference,
  type DownloadsRouteProps,
  TvIcon,
  useDesktopDownloads,
  useParentalAccess,
} from '@qelvo/shell';
import { useState } from 'react';
import { hasLockedDownload } from './lockedFolder';
import { TaskRow } from './TaskRow';
import { useTaskFocus } from './useTaskFocus';

/**
 * Recordings are left out whatever their status, because they have their own group. Otherwise a
 * completed recording would be listed twice.
 */
const hasStatus =
  (...statuses: readonly DownloadStatus[]) =>
  (task: DownloadTask) =>
    task.mediaKind !== 'recording' && statuses.includes(task.status);

/**
 * The groups appear on the screen in this order, and their title keys also serve as React keys, so
 * they must differ. A new status has to be added to one of them, or downloads with it won't be
 * listed.
 */
const groups: ReadonlyArray<{
  readonly titleKey: MessageKey;
  readonly includes: (task: DownloadTask) => boolean;
}> = [
  { titleKey: 'desktop.download.group.active', includes: hasStatus('downloading', 'queued') },
  { titleKey: 'desktop.recording.group', includes: ({ mediaKind }) => mediaKind === 'recording' },
  { titleKey: 'desktop.download.group.paused', includes: hasStatus('paused', 'failed') },
  { titleKey: 'desktop.download.group.completed', includes: hasStatus('completed') },
];

/** The Downloads screen. It also lists recordings of live channels. */
export function DownloadsRoute({ t, locale }: DownloadsRouteProps) {
  const { snapshot } = useDesktopDownloads();
  // Holds the task itself rather than its id, so the dialog's text stays as it was when the dialog
  // opened.
  const [deleteTarget, setDeleteTarget] = useState<DownloadTask | null>(null);
  const { ensureReferenceAccess, ensurePinAccess, modal } = useParentalAccess(t);
  // A file is checked by its own source. A folder shows everything in it, so a single locked
  // download among all tasks is enough to ask for the PIN; without one, the result is true and
  // nobody is asked.
  const ensureAccess = async (task: DownloadTask, opens: 'file' | 'folder') =>
    opens === 'file'
      ? ensureReferenceAccess(buildDownloadSourceReference(task))
      : !(await hasLockedDownload(snapshot.tasks)) || ensurePinAccess();
  // Belongs on the element around all groups, because a task whose status changes can move to
  // another section. That element is there even when the list is empty.
  const containerRef = useTaskFocus();
  return (
    <div className="desktop-downloads" ref={containerRef}>
      {snapshot.suspensionReason === 'playback' && (
        <div className="desktop-downloads__banner" role="status">
          <TvIcon name="pause-fill" />
          {t('desktop.download.suspension.playback')}
        </div>
      )}
      {snapshot.tasks.length === 0 && (
        <div className="app-shell__empty">
          <TvIcon name="download" />
          <h2>{t('desktop.download.empty.title')}</h2>
          <p>{t('desktop.download.empty.message')}</p>
        </div>
      )}
      {groups.map(({ titleKey, includes }) => {
        const tasks = snapshot.tasks.filter(includes);
        return (
          tasks.length > 0 && (
            <section key={titleKey} className="desktop-downloads__group">
              <h2>{t(titleKey)}</h2>
              {tasks.map((task) => (
                <TaskRow
                  key={task.id}
                  task={task}
                  t={t}
                  locale={locale}
                  ensureAccess={ensureAccess}
                  onRequestDelete={setDeleteTarget}
                />
              ))}
            </section>
          )
        );
      })}
      {deleteTarget && <DeleteDialog task={deleteTarget} t={t} onClose={() => setDeleteTarget(null)} />}
      {modal}
    </div>
  );
}

/**
 * Any task that isn't completed gets the same message, whether it is paused, failed or still
 * running, and recordings are no exception. Only completed ones are told apart by kind. Both keys
 * built here must exist as messages, which the return type checks.
 */
function resolveDeleteMessageKey({ status, mediaKind }: DownloadTask): MessageKey {
  if (status !== 'completed') return 'desktop.download.delete.incompleteMessage';
  return `desktop.${mediaKind === 'recording' ? 'recording' : 'download'}.delete.completedMessage`;
}

interface DeleteDialogProps {
  readonly task: DownloadTask;
  readonly t: Translator;
  readonly onClose: () => void;
}

/**
 * Cancel has the initial focus, so pressing Enter right away deletes nothing.
 */
function DeleteDialog({ task, t, onClose }: DeleteDialogProps) {
  const { deleteTask } = useDesktopDownloads();
  return (
    <ActionDialog
      title={t('desktop.download.delete.title')}
      message={fillText(t(resolveDeleteMessageKey(task)), { title: task.title })}
      onCancel={onClose}
      actions={[
        {
          label: t('desktop.download.action.delete'),
          tone: 'danger',
          // Closes the dialog first, so it doesn't stay open while the deletion runs. The result
          // isn't awaited.
          onActivate: () => {
            onClose();
            void deleteTask(task.id);
          },
        },
        { label: t('desktop.download.action.cancel'), hasInitialFocus: true, onActivate: onClose },
      ]}
    />
  );
}
