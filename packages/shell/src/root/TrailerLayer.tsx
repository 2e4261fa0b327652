import type { Translator } from '@qelvo/i18n';
import { useCallback, useState } from 'react';
import { readTvAppConfig } from '../config/appConfig';
import { useStore } from '../store';
import { TrailerOverlayRoute } from '../trailer/TrailerOverlayRoute';
import { resolveTrailerOverlayCloseRoute } from '../trailer/trailerAddress';
import type { Shell } from './createShell';

/** The trailer above everything, while the address names one. */
export function TrailerLayer({ shell, t }: { readonly shell: Shell; readonly t: Translator }) {
  const { state, navigateTo } = shell.navigator;
  const [{ apiBaseUrl }] = useState(readTvAppConfig);
  const hash = useStore(state, (current) => current.trailerHash);
  const close = useCallback(() => {
    const route = hash && resolveTrailerOverlayCloseRoute(hash);
    if (route) navigateTo(route);
  }, [hash, navigateTo]);
  return hash && <TrailerOverlayRoute hash={hash} apiBaseUrl={apiBaseUrl} t={t} onClose={close} />;
}
