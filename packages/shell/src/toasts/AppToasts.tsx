/*
 * Draws the list of current toasts, each with its message and, if it reports progress, a bar. The
 * list comes from `useAppToastManager`, which adds and removes toasts by itself, so nothing is
 * passed in here.
 */
import type { ToastRecord } from './lists';
import { useAppToastManager } from './managers';
import { formatAppToastProgress } from './requests';

/**
 * Shows all toasts. Their state is kept here, so that only this component is drawn again when a toast
 * changes.
 */
export function AppToasts() {
  const { toasts } = useAppToastManager();
  if (toasts.length === 0) return null;
  return (
    <section
      className="app-shell__toast-viewport app-shell__toast-viewport--desktop"
      aria-live="polite"
      aria-atomic="false"
    >
      {toasts.map((toast) => (
        <Toast key={toast.id} toast={toast} />
      ))}
    </section>
  );
}

function Toast({ toast: { tone, message, progress } }: { readonly toast: ToastRecord }) {
  // The label serves as the visible text, as the bar's width and, through `parseInt`, as the value
  // for screen readers. It therefore has to begin with the number and be a valid CSS width: "42%"
  // gives a width of 42% and the value 42.
  const label = progress === undefined ? null : formatAppToastProgress(progress);
  return (
    <p className={`app-shell__toast app-shell__toast--${tone}`} role="status">
      <span>{message}</span>
      {label && <span className="app-shell__toast-label">{label}</span>}
      {label && (
        <span
          className="tv-progress"
          role="progressbar"
          aria-label={message}
          aria-valuemin={0}
          aria-valuemax={100}
          aria-valuenow={Number.parseInt(label, 10)}
          aria-valuetext={label}
        >
          <span style={{ width: label }} />
        </span>
      )}
    </p>
  );
}
