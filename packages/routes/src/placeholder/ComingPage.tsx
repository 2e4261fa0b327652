/*
 * Shows the caller's icon and title above a translated "coming soon" note. It has no state and
 * offers no action.
 */
import type { Translator } from '@qelvo/i18n';
import { type IconName, TvIcon } from '@qelvo/shell';

interface ComingPageProps {
  readonly icon: IconName;
  readonly title: string;
  readonly t: Translator;
}

/** Says plainly that a page isn't there yet. */
export function ComingPage({ icon, title, t }: ComingPageProps) {
  return (
    <div className="app-shell__empty" style={{ height: '86%' }}>
      <TvIcon name={icon} />
      <strong>{title}</strong>
      <p>{t('tv.shell.settings.note.comingSoon')}</p>
    </div>
  );
}
