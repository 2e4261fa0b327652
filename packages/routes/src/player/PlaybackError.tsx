import type { Translate } from '@qelvo/shell';

interface PlaybackErrorProps {
  readonly t: Translate;
  readonly onRetry: () => void;
}

export const PlaybackError = ({ t, onRetry }: PlaybackErrorProps) => (
  <div className="app-playback__error-group">
    <span>{t('tv.playback.error.unavailable')}</span>
    <button type="button" onClick={onRetry}>
      {t('tv.shell.access.action.retry')}
    </button>
  </div>
);
