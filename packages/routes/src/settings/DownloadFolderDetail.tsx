/*
 * Shows the current download folder next to the settings list, with buttons to change, open or
 * reset it. The folder name and the three operations come from `useDesktopDownloads`. Changing and
 * resetting run directly, while opening first goes through `openUnlessLocked`, which may ask for
 * access. Key presses on the buttons bubble up to the section, where one handler moves the focus.
 */
import type { Translator } from '@qelvo/i18n';
import { TvIcon, useDesktopDownloads } from '@qelvo/shell';
import type { KeyboardEvent } from 'react';
import { hasLockedDownload } from '../downloads/lockedFolder';
import { buildActionSelector, settingsActions } from './actions';
import { readArrow, stepFocus } from './keys';

interface DownloadFolderDetailProps {
  readonly t: Translator;
  readonly ensureAccess: () => Promise<boolean>;
}

/**
 * The buttons may wrap to several lines, so the arrow keys move through them in order. The left arrow key on
 * the first button isn't handled here: `data-sn-left` names its target.
 */
function handleKeyDown(event: KeyboardEvent) {
  const arrow = readArrow(event);
  // `querySelector` returns the first match in document order, which is the button for changing
  // the folder.
  const isFirst = event.target === event.currentTarget.querySelector('button');
  // Up steps back from the first button as well; only left is left alone there.
  if (arrow === 'right' || arrow === 'down') stepFocus(event, 'button', 1);
  else if (arrow === 'up' || (arrow === 'left' && !isFirst)) stepFocus(event, 'button', -1);
}

export function DownloadFolderDetail({ t, ensureAccess }: DownloadFolderDetailProps) {
  const { snapshot, chooseFolder, openFolder, resetFolder } = useDesktopDownloads();
  const { icon, titleKey, summaryKey } = settingsActions['download-folder'];
  // Without the `qelvoDesktop` bridge this is false, and the button gets the Explorer text.
  const isMac = window.qelvoDesktop?.platform === 'darwin';

  // The order of the checks matters: `ensureAccess` is called only if a locked download was found,
  // so nobody is asked without need. If access is then refused, the folder stays closed.
  async function openUnlessLocked() {
    if (!(await hasLockedDownload(snapshot.tasks)) || (await ensureAccess())) await openFolder();
  }

  return (
    <section className="app-shell__settings-detail" aria-label={t(titleKey)} onKeyDown={handleKeyDown}>
      <span className="app-shell__settings-icon">
        <TvIcon name={icon} />
      </span>
      <h2>{t(titleKey)}</h2>
      <p>{t(summaryKey)}</p>
      <h3>{t('desktop.download.folder.current')}</h3>
      <code>{snapshot.settings.folderName || t('desktop.download.folder.unavailable')}</code>
      <p className="tv-note">{t('desktop.download.folder.futureOnly')}</p>
      <div className="app-shell__settings-buttons">
        <button
          type="button"
          className="tv-button"
          data-sn-left={buildActionSelector('download-folder')}
          onClick={chooseFolder}
        >
          {t('desktop.download.folder.change')}
        </button>
        <button type="button" className="tv-button" onClick={openUnlessLocked}>
          {t(`desktop.download.folder.${isMac ? 'openFinder' : 'openExplorer'}`)}
        </button>
        <button type="button" className="tv-button" onClick={resetFolder}>
          {t('desktop.download.folder.reset')}
        </button>
      </div>
    </section>
  );
}
