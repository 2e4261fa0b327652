import type { MessageKey, Translator } from '@qelvo/i18n';

interface ProviderPillsProps {
  readonly isActive: boolean;
  readonly typeKey: MessageKey;
  readonly t: Translator;
}

export const ProviderPills = ({ isActive, typeKey, t }: ProviderPillsProps) => (
  <>
    <span className={`tv-pill${isActive ? ' tv-pill--accent' : ''}`}>
      {t(isActive ? 'provider.status.active' : 'provider.status.inactive')}
    </span>
    <span className="tv-pill">{t(typeKey)}</span>
  </>
);
