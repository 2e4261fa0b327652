/*
 * Draws one Drive backup as two buttons: a large one with name and facts that asks for a restore,
 * and a small one that asks for deletion. Both carry the same row index and differ in their role
 * attribute. The row changes nothing itself, and only calls what `BackupList` gave it.
 */
import type { DriveBackupItem } from '@qelvo/backup';
import type { Translator } from '@qelvo/i18n';
import { type IconName, TvIcon } from '@qelvo/shell';
import { panelButton } from './panelKeys';

interface BackupRowProps {
  readonly backup: DriveBackupItem;
  readonly index: number;
  readonly t: Translator;
  readonly onRestore: () => void;
  readonly onDelete: () => void;
}

/**
 * An unreadable date text makes `Date` hold NaN instead of throwing, so it is tested for and
 * replaced by a general text. The `undefined` locale means the default of the runtime, which may
 * differ from the language of `t`.
 */
function formatDriveBackupDate(createdTime: string, t: Translator): string {
  const date = new Date(createdTime);
  return Number.isNaN(date.getTime())
    ? t('backup.available')
    : date.toLocaleString(undefined, { dateStyle: 'medium', timeStyle: 'short' });
}

export function BackupRow({ backup, index, t, onRestore, onDelete }: BackupRowProps) {
  const { name, createdTime, properties } = backup;
  // The counts are texts stored with the backup and may be missing. A missing or empty one is
  // shown as 0. The icon names also serve as React keys, so each may occur only once in this list.
  const facts: readonly (readonly [IconName, string | undefined])[] = [
    ['history', formatDriveBackupDate(createdTime, t)],
    ['live', properties.assets],
    ['list', properties.playlists],
    ['providers', properties.providers],
  ];
  const deleteLabel = t('tv.browse.delete.action.confirm');
  return (
    <li className="app-shell__drive-row">
      <button
        {...panelButton}
        className="app-shell__drive-backup tv-row"
        data-drive-row-role="main"
        data-drive-row-index={index}
        onClick={onRestore}
      >
        <strong>{name}</strong>
        <span className="app-shell__drive-facts">
          {facts.map(([icon, text]) => (
            <span key={icon}>
              <TvIcon name={icon} />
              {text || '0'}
            </span>
          ))}
        </span>
      </button>
      <button
        {...panelButton}
        className="tv-icon-button"
        title={deleteLabel}
        aria-label={deleteLabel}
        data-drive-row-role="action"
        data-drive-row-index={index}
        onClick={onDelete}
      >
        <TvIcon name="trash" />
      </button>
    </li>
  );
}
