import type { CSSProperties } from 'react';

interface SpinnerProps {
  readonly size?: number;
  readonly color?: string;
  readonly className?: string;
  readonly style?: CSSProperties;
}

export function Spinner({ size = 50, color = 'var(--tv-accent-default)', className, style }: SpinnerProps) {
  return (
    <svg
      className={className ? `tv-spinner ${className}` : 'tv-spinner'}
      width={size}
      height={size}
      viewBox="0 0 50 50"
      aria-hidden="true"
      style={{ '--tv-spinner-color': color, ...style } as CSSProperties}
    >
      <circle className="tv-spinner__path" cx="25" cy="25" r="20" fill="none" strokeWidth="4" />
    </svg>
  );
}
