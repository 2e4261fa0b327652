import type { RemoteCatalogRouteProps } from '@qelvo/shell';
import { useEffect, useLayoutEffect, useState } from 'react';
import { appBrowseServices } from './appServices';
import { BrowseRouteRenderer } from './BrowseRouteRenderer';
import { createBrowse } from './createBrowse';
import { useBrowseAccess } from './flow/gate';
import { BrowseContext } from './useBrowse';

/**
 * The screen of Live TV, Movies, Series and Favorites. A change from one to another mounts a new component,
 * so `routeType` never changes.
 */
export function RemoteCatalogRoute(props: RemoteCatalogRouteProps) {
  const { access, pinPrompt } = useBrowseAccess(props.t);
  const [browse] = useState(() => createBrowse({ input: props, services: appBrowseServices, access }));
  useLayoutEffect(() => browse.input.set(props), [browse, props]);
  useEffect(() => browse.start(), [browse]);

  return (
    <BrowseContext value={browse}>
      <BrowseRouteRenderer isAskingForPin={pinPrompt !== null} />
      {pinPrompt}
    </BrowseContext>
  );
}
