import { Panel } from './Panel';
import { Spinner } from './Spinner';

/** Shown while a screen's code is loading. */
export function LoadingRouteView({ title, message }: { readonly title: string; readonly message: string }) {
  return (
    <div className="app-shell__route-loading">
      <Panel title={title}>
        <div className="tv-loading" role="status">
          <Spinner />
          <p className="app-shell__section-summary">{message}</p>
        </div>
      </Panel>
    </div>
  );
}
