import type { Translator } from '@qelvo/i18n';
import { useCallback, useState } from 'react';
import { readTvAppConfig } from '../config/appConfig';
import { isParentalControlEnabled } from '../parental/controlState';
import { isRouteProtected } from '../parental/protection';
import type { Navigator } from '../routing/navigator';
import { useStore } from '../store';
import { TrailerOverlayRoute } from '../trailer/TrailerOverlayRoute';
import { useLoaded } from '../useLoaded';
import type { Shell } from './createShell';

/**
 * Returns `hash` if the trailer may be shown. If its film or series is locked, returns null and opens the
 * page of that film or series, which asks for the PIN.
 */
async function admitTrailer(navigator: Navigator, hash: string, signal: AbortSignal) {
  const page = navigator.state.get().route;
  const isLocked = (await isParentalControlEnabled()) && (await isRouteProtected(page));
  if (!isLocked) return hash;
  if (signal.aborted) return null;
  navigator.replaceRoute(page);
  navigator.update({ trailerHash: null });
  return null;
}

/** Shows a trailer above everything while the route names one. */
export function TrailerLayer({
  shell,
  t,
}: {
  readonly shell: Pick<Shell, 'navigator'>;
  readonly t: Translator;
}) {
  const { navigator } = shell;
  const { state, navigateTo } = navigator;
  const [{ apiBaseUrl }] = useState(readTvAppConfig);
  const hash = useStore(state, (current) => current.trailerHash);
  // `isAskedFor` is true if the trailer was opened on the page of its film or series. That page has already
  // asked for the PIN if one is needed.
  const isAskedFor = useStore(state, (current) => current.isAskedFor);
  const admit = useCallback(
    async (signal: AbortSignal) => (hash && !isAskedFor ? admitTrailer(navigator, hash, signal) : null),
    [navigator, hash, isAskedFor],
  );
  const admitted = useLoaded(admit, '[trailer] lock not read');
  const close = useCallback(() => navigateTo(state.get().route), [state, navigateTo]);
  const isShown = hash && (isAskedFor || admitted.value === hash);
  return isShown && <TrailerOverlayRoute hash={hash} apiBaseUrl={apiBaseUrl} t={t} onClose={close} />;
}
