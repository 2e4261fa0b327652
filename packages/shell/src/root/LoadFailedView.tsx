import type { Translator } from '@qelvo/i18n';
import { TvIcon } from '../icons/TvIcon';

interface LoadFailedViewProps {
  readonly title: string;
  readonly t: Translator;
  readonly onRetry: () => void;
}

export function LoadFailedView({ title, t, onRetry }: LoadFailedViewProps) {
  return (
    <div className="app-shell__empty" role="alert">
      <TvIcon name="retry" />
      <strong>{title}</strong>
      <p>{t('tv.shell.route.loadFailed')}</p>
      <button
        type="button"
        className="tv-button tv-button--primary"
        data-sn-focusable="true"
        onClick={onRetry}
      >
        {t('tv.shell.access.action.retry')}
      </button>
    </div>
  );
}
