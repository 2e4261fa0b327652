import { type IconName, iconShapes } from './shapes';

/** A pictogram in the current text colour. It carries no meaning of its own: the control around it has the label. */
export function TvIcon({ name, className }: { readonly name: IconName; readonly className?: string }) {
  return (
    <svg className={className ? `tv-icon ${className}` : 'tv-icon'} viewBox="0 0 24 24" aria-hidden="true">
      <g transform="scale(0.09375)">{iconShapes[name]}</g>
    </svg>
  );
}
