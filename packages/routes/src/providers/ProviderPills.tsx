import type { Translate } from '@qelvo/shell';

interface ProviderPillsProps {
  readonly isActive: boolean;
  readonly typeKey: string;
  readonly t: Translate;
}

/** Whether a provider is the active one, and of what kind it is. */
export const ProviderPills = ({ isActive, typeKey, t }: ProviderPillsProps) => (
  <>
    <span className={`tv-pill${isActive ? ' tv-pill--accent' : ''}`}>
      {t(isActive ? 'provider.status.active' : 'provider.status.inactive')}
    </span>
    <span className="tv-pill">{t(typeKey)}</span>
  </>
);
