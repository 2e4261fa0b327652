import type { Translator } from '@qelvo/i18n';
import { useCallback, useState } from 'react';
import { LoadingRouteView } from '../layout/LoadingRouteView';
import { useLoaded } from '../useLoaded';
import { LoadFailedView } from './LoadFailedView';
import type { ScreenLoader } from './screenLoader';

interface LazyScreenProps<Props> {
  readonly loader: ScreenLoader<Props>;
  readonly props: NoInfer<Props>;
  readonly t: Translator;
  readonly title: string;
  readonly loadingMessage: string;
}

/** Shows a screen, and loads its code first if needed. */
export function LazyScreen<Props extends object>(input: LazyScreenProps<Props>) {
  const { loader, title } = input;
  const [attempt, setAttempt] = useState(0);
  const load = useCallback(() => loader.load(), [loader, attempt]);
  const { status } = useLoaded(loader.current() ? null : load, '[shell] page not loaded');

  const Screen = loader.current();
  if (Screen) return <Screen {...input.props} />;
  if (status === 'failed')
    return <LoadFailedView title={title} t={input.t} onRetry={() => setAttempt(attempt + 1)} />;
  return <LoadingRouteView title={title} message={input.loadingMessage} />;
}
