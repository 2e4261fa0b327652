import { logDriveSyncFocus } from '@qelvo/backup';
import { buildHashFromRoute, parseRouteFromHash } from '@qelvo/shell';
import { useSyncExternalStore } from 'react';

// Only the route decides whether the Drive panel is open, so a link can open it and Back closes it.

function isDrivePanelRoute(): boolean {
  const route = parseRouteFromHash(window.location.hash);
  return route?.type === 'settings' && route.panel === 'drive';
}

function followHash(listener: () => void) {
  window.addEventListener('hashchange', listener);
  return () => window.removeEventListener('hashchange', listener);
}

export const useIsDrivePanelRoute = () => useSyncExternalStore(followHash, isDrivePanelRoute);

export function navigateToDrivePanel(open: boolean) {
  logDriveSyncFocus('navigateToDrivePanel', { open });
  window.location.hash = `#/${buildHashFromRoute({ type: 'settings', panel: open ? 'drive' : null })}`;
}
