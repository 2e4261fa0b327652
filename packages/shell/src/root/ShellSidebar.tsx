import type { Translator } from '@qelvo/i18n';
import { useDesktopDownloads } from '../downloads/DesktopDownloadsContext';
import { DesktopSidebar } from '../sidebar/DesktopSidebar';
import { useStore } from '../store';
import type { Shell } from './createShell';
import { useSidebarCounts } from './useSidebarCounts';

interface ShellSidebarProps {
  readonly shell: Shell;
  readonly t: Translator;
  readonly collapsed: boolean;
  readonly onToggleCollapsed: () => void;
}

export function ShellSidebar({ shell, t, collapsed, onToggleCollapsed }: ShellSidebarProps) {
  const { state, navigateTo, setSearchQuery } = shell.navigator;
  const screen = useStore(state, (current) => current.screen);
  const searchQuery = useStore(state, (current) => current.searchQuery);
  const userStateRevision = useStore(shell.userStateRevision, (revision) => revision);
  const { snapshot } = useDesktopDownloads();
  return (
    <DesktopSidebar
      activeScreen={screen}
      counts={useSidebarCounts(screen, userStateRevision)}
      downloads={snapshot.tasks}
      searchQuery={searchQuery}
      collapsed={collapsed}
      t={t}
      onNavigate={navigateTo}
      onSearchQueryChange={setSearchQuery}
      onToggleCollapsed={onToggleCollapsed}
    />
  );
}
