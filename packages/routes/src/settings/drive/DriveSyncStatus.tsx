/*
 * Shows the progress of a Drive operation as text, as a count and as a bar, with the same text
 * naming the bar for screen readers.
 */
import type { Translator } from '@qelvo/i18n';
import type { DriveStatus } from './state';
import { formatDriveStatus } from './statusText';

export function DriveSyncStatus({ status, t }: { readonly status: DriveStatus; readonly t: Translator }) {
  // With `current` 3 and `total` 12 the count reads "3/12" and the bar is 25% wide.
  const { current, total } = status;
  const text = formatDriveStatus(status, t);
  return (
    <div className="app-shell__drive-status" role="status">
      <span>{text}</span>
      <span>{`${current}/${total}`}</span>
      <span
        className="tv-progress"
        role="progressbar"
        aria-label={text}
        aria-valuenow={current}
        aria-valuemax={total}
      >
        <span style={{ width: `${(100 * current) / total}%` }} />
      </span>
    </div>
  );
}
