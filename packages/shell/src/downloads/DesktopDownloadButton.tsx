import type { DownloadTask } from '@qelvo/bridge';
import type { MessageKey, Translator } from '@qelvo/i18n';
import { fillText, type Locale } from '@qelvo/i18n';
import type { SavedReference } from '@qelvo/library';
import { type MouseEvent, useRef, useState } from 'react';
import type { IconName } from '../icons/shapes';
import { TvIcon } from '../icons/TvIcon';
import { type DesktopDownloads, useDesktopDownloads } from './DesktopDownloadsContext';

const indeterminateOffset = 72;

export function formatProgressLabel(task: Pick<DownloadTask, 'progress'>, locale: string, t: Translator) {
  if (task.progress === null) return t('desktop.download.progress.indeterminate');
  const progress = task.progress.toLocaleString(locale, { style: 'percent', maximumFractionDigits: 0 });
  return fillText(t('desktop.download.progress.percent'), { progress });
}

function describeTransfer(
  task: DownloadTask,
  status: 'queued' | 'downloading',
  locale: string,
  t: Translator,
) {
  const { title, progress } = task;
  if (progress === null) return `${title} · ${t(`desktop.download.status.${status}`)}`;
  return fillText(t('desktop.download.accessibility.progress'), {
    title,
    progress: formatProgressLabel(task, locale, t),
  });
}

interface ButtonState {
  readonly labelKey: MessageKey;
  readonly icon: IconName;
  readonly run: (downloads: DesktopDownloads) => unknown;
}

function resolveButtonState(reference: SavedReference, task: DownloadTask | null): ButtonState {
  if (!task) {
    return {
      labelKey: 'desktop.download.action.download',
      icon: 'download',
      run: ({ enqueueReference }) => enqueueReference(reference),
    };
  }
  switch (task.status) {
    case 'completed':
      return {
        labelKey: 'desktop.download.action.play',
        icon: 'play-fill',
        run: ({ playTask }) => playTask(task),
      };
    case 'paused':
      return {
        labelKey: 'desktop.download.action.resume',
        icon: 'play-fill',
        run: ({ resume }) => resume(task.id),
      };
    case 'failed':
      return {
        labelKey: 'desktop.download.action.retry',
        icon: 'retry',
        run: ({ resume }) => resume(task.id),
      };
    default:
      return {
        labelKey: 'desktop.download.action.pause',
        icon: 'pause-fill',
        run: ({ pause }) => pause(task.id),
      };
  }
}

interface DesktopDownloadButtonProps {
  readonly reference: SavedReference | null;
  readonly t: Translator;
  readonly locale: Locale;
  /** Shows only the icon, without a text. */
  readonly compact?: boolean;
  readonly className?: string;
}

/** A button that downloads a film or an episode and shows the progress. */
export function DesktopDownloadButton(props: DesktopDownloadButtonProps) {
  const { reference, t, locale, compact = false, className } = props;
  const downloads = useDesktopDownloads();
  const [isBusy, setBusy] = useState(false);
  const isRunning = useRef(false);
  if (!downloads.available || !reference || reference.routeType === 'live') return null;

  const task = downloads.findTask(reference);
  const { labelKey, icon, run } = resolveButtonState(reference, task);
  const isTransfer = task?.status === 'queued' || task?.status === 'downloading';
  const label = isTransfer ? describeTransfer(task, task.status, locale, t) : t(labelKey);

  const handleClick = async (event: MouseEvent) => {
    // A click on the button must not also open the card or the row that contains it.
    event.preventDefault();
    event.stopPropagation();
    if (isRunning.current) return;
    isRunning.current = true;
    setBusy(true);
    try {
      await run(downloads);
    } finally {
      isRunning.current = false;
      setBusy(false);
    }
  };

  const classes = [
    'desktop-download-button',
    compact && 'desktop-download-button--compact',
    task && `desktop-download-button--${task.status}`,
    className,
  ];
  return (
    <button
      type="button"
      className={classes.filter(Boolean).join(' ')}
      aria-label={label}
      title={label}
      // A disabled button would lose the focus.
      aria-disabled={isBusy}
      onClick={handleClick}
    >
      <svg viewBox="0 0 40 40" aria-hidden="true">
        <circle className="track" cx="20" cy="20" r="17" />
        {isTransfer && <ProgressArc progress={task.progress} />}
      </svg>
      <TvIcon name={icon} />
      {!compact && t(labelKey)}
    </button>
  );
}

const ProgressArc = ({ progress }: { readonly progress: number | null }) => (
  <circle
    className={progress === null ? 'value value--indeterminate' : 'value'}
    cx="20"
    cy="20"
    r="17"
    pathLength={100}
    strokeDashoffset={progress === null ? indeterminateOffset : 100 - Math.round(progress * 100)}
  />
);
