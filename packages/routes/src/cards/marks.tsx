import { TvIcon } from '@qelvo/shell';

export const ProtectedLockBadge = ({ className }: { readonly className?: string }) => (
  <span className={`app-shell__protected-lock-badge${className ? ` ${className}` : ''}`} aria-hidden="true">
    🔒
  </span>
);

/**
 * The check box of a card while several cards can be selected. Screen readers don't need it, because the
 * card's button has `aria-pressed`.
 */
export const BatchCheck = ({ isOn }: { readonly isOn: boolean }) => (
  <span className={isOn ? 'tv-check is-on' : 'tv-check'}>{isOn && <TvIcon name="check" />}</span>
);

/** `progress` runs from 0 to 1. */
export const ProgressLine = ({ progress }: { readonly progress: number }) => (
  <span className="tv-progress">
    <span style={{ width: `${Math.round(progress * 100)}%` }} />
  </span>
);
