/*
 * Shows that the video is unavailable, next to a Retry button that hands the click on to the
 * caller's `onRetry`.
 */
import type { Translator } from '@qelvo/i18n';

interface PlaybackErrorProps {
  readonly t: Translator;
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
