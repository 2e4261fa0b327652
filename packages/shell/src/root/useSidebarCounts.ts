import { useEffect, useState } from 'react';
import type { AppRouteType } from '../contracts';
import { onAppEvent } from '../events';
import { emptySidebarCounts } from '../sidebar/primaryRoutes';
import { loadHomeDashboardCounts } from '../sidebar/sidebarCounts';

/** The numbers on the sidebar's tiles. They stay as they are while new ones are counted. */
export function useSidebarCounts(route: AppRouteType, userStateRevision: number) {
  const [counts, setCounts] = useState(emptySidebarCounts);
  const [reloads, setReloads] = useState(0);
  useEffect(() => onAppEvent('qelvo:reload-playlists', () => setReloads((count) => count + 1)), []);
  useEffect(() => {
    let isCurrent = true;
    loadHomeDashboardCounts({ userStateRevision }).then(
      (next) => isCurrent && setCounts(next),
      () => {},
    );
    return () => {
      isCurrent = false;
    };
  }, [route, userStateRevision, reloads]);
  return counts;
}
