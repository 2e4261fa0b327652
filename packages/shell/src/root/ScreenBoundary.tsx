import type { Translator } from '@qelvo/i18n';
import type { ReactNode } from 'react';
import { getRouteLabelKey } from '../routing/routeLabels';
import { useStore } from '../store';
import type { Shell } from './createShell';
import { ErrorBoundary } from './ErrorBoundary';
import { LoadFailedView } from './LoadFailedView';

interface ScreenBoundaryProps {
  readonly shell: Shell;
  readonly t: Translator;
  readonly children: ReactNode;
}

/** Shows an error instead of a screen that can't be drawn, until Retry is pressed or the route changes. */
export function ScreenBoundary({ shell, t, children }: ScreenBoundaryProps) {
  const screen = useStore(shell.navigator.state, (state) => state.screen);
  const hash = useStore(shell.navigator.state, (state) => state.hash);
  return (
    <ErrorBoundary
      area={screen}
      resetKey={`${screen} ${hash}`}
      renderFallback={(retry) => <LoadFailedView title={t(getRouteLabelKey(screen))} t={t} onRetry={retry} />}
    >
      {children}
    </ErrorBoundary>
  );
}
