import { type Translate, TvIcon } from '@qelvo/shell';

interface OverlayHeaderProps {
  readonly title: string;
  readonly t: Translate;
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
