/*
 * Draws one tile of the sidebar as a button with an icon, a number and a label. The route's id
 * picks the icon, the class name and the `data-sidebar-id`, while the parent supplies the
 * translated label and the number. A running task adds a mark to the icon and, if its progress is
 * known, a percentage.
 */
import type { DownloadTask } from '@qelvo/bridge';
import { TvIcon } from '../icons/TvIcon';
import type { PrimaryRoute } from './primaryRoutes';

interface SidebarTileProps {
  readonly route: PrimaryRoute;
  readonly label: string;
  readonly count: number;
  readonly isActive: boolean;
  /** The download or recording that runs now. */
  readonly activeTask?: DownloadTask;
  readonly onClick: () => void;
}

/**
 * Expects a fraction and rounds it to whole percent in the runtime's default locale: 0.424 gives
 * 42 percent, and 0.996 already gives 100.
 */
const percent = new Intl.NumberFormat(undefined, { style: 'percent', maximumFractionDigits: 0 });

export function SidebarTile({ route, label, count, isActive, activeTask, onClick }: SidebarTileProps) {
  const active = isActive ? ' desktop-sidebar__tile--active' : '';
  // Undefined without a running task, and also if the task reports no progress; the icon is then
  // marked but no percentage appears. The type check below lets 0 through, which a plain truth
  // test would drop.
  const progress = activeTask?.progress;
  return (
    <button
      type="button"
      className={`desktop-sidebar__tile desktop-sidebar__tile--${route.id}${active}`}
      data-sidebar-id={route.id}
      title={label}
      aria-current={isActive ? 'page' : undefined}
      onClick={onClick}
    >
      <span className="desktop-sidebar__tile-head">
        <span
          className={`desktop-sidebar__tile-icon${activeTask ? ' desktop-sidebar__tile-icon--progress' : ''}`}
        >
          <TvIcon name={route.id} />
        </span>
        <strong>{count}</strong>
        {typeof progress === 'number' && (
          <span className="desktop-sidebar__tile-progress">{percent.format(progress)}</span>
        )}
      </span>
      <span className="desktop-sidebar__tile-label">{label}</span>
    </button>
  );
}
