import { Spinner } from '../layout/Spinner';
import { useAppSpinnerManager } from './managers';

/** The spinner over the content. Clicks go through to what lies beneath it. */
export function AppSpinner() {
  const { spinner } = useAppSpinnerManager();
  if (!spinner) return null;
  return (
    <div
      className="app-shell__spinner-overlay"
      role="status"
      aria-live="polite"
      aria-atomic="true"
      aria-busy="true"
    >
      <div className="app-shell__spinner-plate">
        <Spinner size={54} />
        <span>{spinner.message}</span>
      </div>
    </div>
  );
}
