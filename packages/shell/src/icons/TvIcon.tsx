import { type IconName, iconShapes } from './shapes';

/** An icon in the current text colour. Screen readers skip it, because the control around it has a label. */
export function TvIcon({ name, className }: { readonly name: IconName; readonly className?: string }) {
  return (
    <svg className={className ? `tv-icon ${className}` : 'tv-icon'} viewBox="0 0 24 24" aria-hidden="true">
      <g transform="scale(0.09375)">{iconShapes[name]}</g>
    </svg>
  );
}
