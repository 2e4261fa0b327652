import { TvIcon } from '@qelvo/shell';

export const ProtectedLockBadge = ({ className }: { readonly className?: string }) => (
  <span className={`app-shell__protected-lock-badge${className ? ` ${className}` : ''}`} aria-hidden="true">
    🔒
  </span>
);

/** Shows whether a card is chosen in a batch. For screen readers, the button around it has `aria-pressed`. */
export const BatchCheck = ({ isOn }: { readonly isOn: boolean }) => (
  <span className={isOn ? 'tv-check is-on' : 'tv-check'}>{isOn && <TvIcon name="check" />}</span>
);

/** `progress` runs from 0 to 1. */
export const ProgressLine = ({ progress }: { readonly progress: number }) => (
  <span className="tv-progress">
    <span style={{ width: `${Math.round(progress * 100)}%` }} />
  </span>
);
