import {
  type CSSProperties,
  type FocusEventHandler,
  type KeyboardEventHandler,
  memo,
  type ReactNode,
  type Ref,
} from 'react';
import type { IconName } from '../icons/shapes';
import { TvIcon } from '../icons/TvIcon';

export interface RouteCardProps {
  readonly title: string;
  readonly icon?: IconName;
  /** Shown instead of `icon`. */
  readonly iconNode?: ReactNode;
  readonly badge?: string;
  readonly kicker?: string;
  readonly summary?: string;
  readonly accent?: string;
  readonly className?: string;
  readonly style?: CSSProperties;
  readonly buttonRef?: Ref<HTMLButtonElement>;
  readonly dataFocusId?: string;
  readonly dataSnLeft?: string;
  readonly dataSnRight?: string;
  readonly dataSnUp?: string;
  readonly dataSnDown?: string;
  readonly onActivate?: () => void;
  readonly onFocus?: FocusEventHandler<HTMLButtonElement>;
  readonly onKeyDown?: KeyboardEventHandler<HTMLButtonElement>;
}

function RouteCardComponent(props: RouteCardProps) {
  const { icon, iconNode, badge, kicker, summary, accent, className } = props;
  return (
    <button
      type="button"
      ref={props.buttonRef}
      className={className ? `tv-route-card ${className}` : 'tv-route-card'}
      style={{ ...(accent && { '--tv-accent': accent }), ...props.style } as CSSProperties}
      data-sn-focusable="true"
      data-focus-id={props.dataFocusId}
      data-sn-left={props.dataSnLeft}
      data-sn-right={props.dataSnRight}
      data-sn-up={props.dataSnUp}
      data-sn-down={props.dataSnDown}
      onClick={() => props.onActivate?.()}
      onFocus={props.onFocus}
      onKeyDown={props.onKeyDown}
    >
      <span className="tv-route-card__icon-wrap">
        {iconNode ?? (icon && <TvIcon name={icon} className="tv-route-card__icon" />)}
      </span>
      {badge && <span className="tv-route-card__badge">{badge}</span>}
      {kicker && <span className="tv-route-card__kicker">{kicker}</span>}
      <strong className="tv-route-card__title">{props.title}</strong>
      {summary && <span className="tv-route-card__summary">{summary}</span>}
    </button>
  );
}

export const RouteCard = memo(RouteCardComponent);
