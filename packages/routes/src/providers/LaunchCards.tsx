import type { MessageKey, Translator } from '@qelvo/i18n';
import { type IconName, RouteCard } from '@qelvo/shell';
import type { ProviderDraftMode } from './draft';

const cards: ReadonlyArray<{
  readonly mode: ProviderDraftMode;
  readonly titleKey: MessageKey;
  readonly icon: IconName;
}> = [
  { mode: 'url', titleKey: 'provider.add.url', icon: 'plus' },
  { mode: 'file', titleKey: 'desktop.m3u.add', icon: 'file' },
  { mode: 'xtream', titleKey: 'provider.add.xtream', icon: 'server' },
];

interface LaunchCardsProps {
  readonly t: Translator;
  readonly onLaunch: (mode: ProviderDraftMode) => void;
}

/** One card for each of the three ways to add a provider. */
export const LaunchCards = ({ t, onLaunch }: LaunchCardsProps) => (
  <div className="app-shell__providers-launch">
    {cards.map(({ mode, titleKey, icon }) => (
      <RouteCard
        key={mode}
        className="app-shell__providers-launch-card"
        title={t(titleKey)}
        icon={icon}
        onActivate={() => onLaunch(mode)}
      />
    ))}
  </div>
);
