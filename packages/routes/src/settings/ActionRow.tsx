/*
 * Draws one entry of the settings list as a card: a button with icon, title and summary, and
 * beside it whatever children the caller passes. The icon and the text keys are looked up in
 * `settingsActions` by id, and the same id goes on the button as the attribute that
 * `buildActionSelector` searches for. Getting the focus selects the row, and a click selects it
 * and then activates it.
 */
import type { Translator } from '@qelvo/i18n';
import { TvIcon } from '@qelvo/shell';
import type { ReactNode } from 'react';
import { type SettingsActionId, settingsActions } from './actions';

interface ActionRowProps {
  readonly id: SettingsActionId;
  readonly t: Translator;
  readonly isSelected: boolean;
  readonly onSelect: () => void;
  readonly onActivate?: () => void;
  /** Shown instead of the action's own title. */
  readonly title?: string;
  readonly tooltip?: string;
  /**
   * Changes only the look, and for `destructive` adds a state text. To block activation,
   * `isUnavailable` is needed as well.
   */
  readonly mark?: 'destructive' | 'disabled';
  /** True if the row can't be activated. It can still be focused and selected. */
  readonly isUnavailable?: boolean;
  /** The selector of the control that the right arrow key leads to. */
  readonly rightTarget?: string;
  /** Stands beside the row's button. */
  readonly children?: ReactNode;
}

const rowClass = 'app-shell__settings-action';

export function ActionRow(props: ActionRowProps) {
  const { id, t, isSelected, mark, isUnavailable, onSelect } = props;
  const { icon, titleKey, summaryKey } = settingsActions[id];
  // Drops `false` and `undefined`, so a selected row without a mark gets just
  // `app-shell__settings-action--selected`.
  const marks = [isSelected && 'selected', mark].flatMap((name) => (name ? `${rowClass}--${name}` : []));
  return (
    <div className="app-shell__settings-card">
      <button
        type="button"
        className={[rowClass, 'tv-row', ...marks].join(' ')}
        title={props.tooltip}
        aria-disabled={isUnavailable}
        data-settings-action-id={id}
        data-sn-focusable="true"
        data-sn-right={props.rightTarget ?? ''}
        onFocus={onSelect}
        onClick={() => {
          // Selects here too, because some browsers don't focus a button on click. `aria-disabled`
          // doesn't stop clicks, so the check that follows is what keeps an unavailable row from
          // activating.
          onSelect();
          if (!isUnavailable) props.onActivate?.();
        }}
      >
        <span className="app-shell__settings-icon">
          <TvIcon name={icon} />
        </span>
        <span className="app-shell__settings-copy">
          <strong>{props.title ?? t(titleKey)}</strong>
          <span>{t(summaryKey)}</span>
        </span>
        {mark === 'destructive' && (
          <span className="app-shell__settings-state">{t('tv.shell.settings.state.destructive')}</span>
        )}
      </button>
      {props.children}
    </div>
  );
}
