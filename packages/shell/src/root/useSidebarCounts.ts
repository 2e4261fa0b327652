import { useCallback, useEffect, useState } from 'react';
import type { ScreenName } from '../contracts';
import { onAppEvent } from '../events';
import { emptySidebarCounts } from '../sidebar/primaryRoutes';
import { loadHomeDashboardCounts } from '../sidebar/sidebarCounts';
import { useLoaded } from '../useLoaded';

/** The numbers on the sidebar's tiles. While the library is counted again, the old numbers stay. */
export function useSidebarCounts(screen: ScreenName, userStateRevision: number) {
  const [reloads, setReloads] = useState(0);
  useEffect(() => onAppEvent('qelvo:reload-playlists', () => setReloads((count) => count + 1)), []);
  const load = useCallback(
    () => loadHomeDashboardCounts({ userStateRevision }),
    [screen, userStateRevision, reloads],
  );
  return useLoaded(load, '[shell] library not counted').value ?? emptySidebarCounts;
}
