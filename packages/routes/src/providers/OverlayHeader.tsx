import type { Translator } from '@qelvo/i18n';
import { TvIcon } from '@qelvo/shell';

interface OverlayHeaderProps {
  readonly title: string;
  readonly t: Translator;
  readonly onClose: () => void;
}

export const OverlayHeader = ({ title, t, onClose }: OverlayHeaderProps) => (
  <header>
    <h2>{title}</h2>
    <button
      type="button"
      className="app-shell__provider-close"
      aria-label={t('provider.detail.title')}
      onClick={onClose}
    >
      <TvIcon name="plus" />
    </button>
  </header>
);
