import { useEffect, useState } from 'react';
import type { Translate } from '../contracts';
import { LoadingRouteView } from '../layout/LoadingRouteView';
import { LoadFailedView } from './LoadFailedView';
import type { ScreenLoader } from './screenLoader';

interface LazyScreenProps<Props> {
  readonly loader: ScreenLoader<Props>;
  readonly props: NoInfer<Props>;
  readonly t: Translate;
  readonly title: string;
  readonly loadingMessage: string;
}

/** A screen whose code may still have to come. */
export function LazyScreen<Props extends object>(input: LazyScreenProps<Props>) {
  const { loader, title } = input;
  const [attempt, setAttempt] = useState(0);
  const [settled, setSettled] = useState<{ readonly attempt: number; readonly failed: boolean } | null>(null);

  useEffect(() => {
    if (loader.current()) return;
    let isCurrent = true;
    loader.load().then(
      () => isCurrent && setSettled({ attempt, failed: false }),
      (error: unknown) => {
        console.error(`The page "${title}" could not be loaded`, error);
        if (isCurrent) setSettled({ attempt, failed: true });
      },
    );
    return () => {
      isCurrent = false;
    };
  }, [loader, title, attempt]);

  const Screen = loader.current();
  if (Screen) return <Screen {...input.props} />;
  if (settled?.failed && settled.attempt === attempt)
    return <LoadFailedView title={title} t={input.t} onRetry={() => setAttempt(attempt + 1)} />;
  return <LoadingRouteView title={title} message={input.loadingMessage} />;
}
