/*
 * Draws the window buttons from a table and sends the action of a clicked one over the desktop
 * bridge. Without a bridge, or on another platform, it draws nothing.
 */
import type { WindowControlAction } from '@qelvo/bridge';
import { warn } from '@qelvo/common';
import { TvIcon } from '@qelvo/shell';

/**
 * `as const` keeps each action a literal type, as `windowControl` requires. Only the last entry
 * has a `className`, which reaches its button through `rest`.
 */
const buttons = [
  { action: 'minimize', label: 'Minimize', icon: 'minimize' },
  { action: 'toggle-maximize', label: 'Maximize or restore', icon: 'maximize' },
  { action: 'close', label: 'Close', icon: 'close', className: 'desktop-window-chrome__close' },
] as const;

/** The window's buttons on Windows, where the app's window has no frame from the system. */
export function DesktopWindowChrome() {
  const bridge = window.qelvoDesktop;
  if (bridge?.platform !== 'win32') return null;

  // The click handler doesn't wait for the promise, so a failure is caught here or it would go
  // unhandled.
  const control = (action: WindowControlAction) =>
    bridge.windowControl(action).catch((error: unknown) => warn('[desktop] window control failed', error));
  return (
    <div className="desktop-window-chrome" role="toolbar" aria-label="Window controls">
      <div className="desktop-window-chrome__drag-region" aria-hidden="true" />
      <div className="desktop-window-chrome__actions">
        {buttons.map(({ action, label, icon, ...rest }) => (
          <button
            key={action}
            type="button"
            aria-label={label}
            title={label}
            onClick={() => control(action)}
            {...rest}
          >
            <TvIcon name={icon} />
          </button>
        ))}
      </div>
    </div>
  );
}
