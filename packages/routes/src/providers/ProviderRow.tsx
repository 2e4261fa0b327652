import type { Translator } from '@qelvo/i18n';
import type { Provider } from '@qelvo/library';
import { parseLocalFile } from './localFiles';
import { ProviderPills } from './ProviderPills';
import { getProviderEndpoint, getProviderName } from './providerTexts';

interface ProviderRowProps {
  readonly provider: Provider;
  readonly isActive: boolean;
  readonly isSelected: boolean;
  readonly t: Translator;
  readonly onOpen: () => void;
}

export function ProviderRow({ provider, isActive, isSelected, t, onOpen }: ProviderRowProps) {
  const file = parseLocalFile(provider.url);
  const addressTypeKey = provider.isXtream ? 'provider.add.xtream' : 'provider.add.url';
  return (
    <button
      type="button"
      className={`app-shell__provider-row tv-row${isSelected ? ' is-selected' : ''}`}
      onClick={onOpen}
    >
      <span className="app-shell__provider-copy">
        <strong>{getProviderName(provider, t)}</strong>
        <span>{file?.displayName ?? getProviderEndpoint(provider)}</span>
      </span>
      <ProviderPills isActive={isActive} typeKey={file ? 'desktop.m3u.type' : addressTypeKey} t={t} />
    </button>
  );
}
