/*
 * Draws the list of settings actions and connects each row to its handler. The selected row and
 * the PIN state belong to the parent and arrive as props, so a row only reports its selection
 * upwards. Arrow keys and pointer presses are handled once, on the surrounding section, as they
 * bubble up from the rows. Deleting the favourites is the one action with a check of its own
 * before the parent's handler runs.
 */
import { warn } from '@qelvo/common';
import { appLibraryDatabase } from '@qelvo/library';
import { consumeModalKeyboardEvent, type SettingsRouteProps, sendAppEvent } from '@qelvo/shell';
import type { KeyboardEvent, PointerEvent } from 'react';
import { ActionRow } from './ActionRow';
import { buildActionSelector, type SettingsActionId } from './actions';
import { navigateToDrivePanel } from './drive/panelRoute';
import { ErrorNote } from './ErrorNote';
import { logKey, readArrow, stepFocus } from './keys';
import type { ParentalPin } from './useParentalPin';

interface ActionListProps extends SettingsRouteProps {
  readonly selectedActionId: SettingsActionId;
  readonly onSelect: (id: SettingsActionId) => void;
  readonly pin: ParentalPin;
}

const rowSelector = '[data-settings-action-id]';

/**
 * Acts only when the event's target itself carries an action id. The PIN switch has none, so its
 * keys pass through here untouched and its own `data-sn-` attributes name its neighbours.
 */
function handleActionKeyDown(event: KeyboardEvent) {
  const actionId = event.target instanceof HTMLElement && event.target.dataset.settingsActionId;
  if (!actionId) return;
  logKey('settings-action-keydown', event, actionId);
  const arrow = readArrow(event);
  if (arrow === 'up' || arrow === 'down') stepFocus(event, rowSelector, arrow === 'up' ? -1 : 1);
  // Up and Down have been dealt with above. Left leaves the list for the sidebar, and other keys
  // are not consumed here.
  if (arrow !== 'left') return;
  consumeModalKeyboardEvent(event);
  sendAppEvent('qelvo:focus-sidebar');
}

/**
 * Pressing a row can close the panel of the download folder, and the rows then move. The pointer capture
 * makes sure that the click still reaches the pressed row.
 */
function holdPressedButton({ target, pointerId }: PointerEvent) {
  // The press may land on an icon or text inside the row, so the enclosing button is looked up
  // first.
  if (target instanceof Element) target.closest('button')?.setPointerCapture(pointerId);
}

const hasLockedFavoritePlaylist = () =>
  appLibraryDatabase.playlists.listFavorites().then(
    (playlists) => playlists.some(({ isProtected }) => isProtected),
    (error: unknown) => {
      warn('[settings] locks of the favourites not read', error);
      // An unreadable list counts as locked. The PIN is then asked for once too often rather than
      // skipped, and the caller gets an answer instead of a rejection.
      return true;
    },
  );

export function ActionList(props: ActionListProps) {
  const { t, pin, isDeletingFavorites } = props;
  // Builds the props that the rows have in common. They are spread first, so a row can add to them
  // or replace one.
  const row = (id: SettingsActionId) => ({
    id,
    t,
    isSelected: id === props.selectedActionId,
    onSelect: () => props.onSelect(id),
  });
  // Names what a press will do, not the present state: while the PIN is enabled, the label says
  // "disable".
  const switchLabel = t(`tv.shell.parental.action.${pin.isEnabled ? 'disable' : 'enable'}`);

  /** Asks for the PIN if a list of favourites is locked, because the deletion removes that lock. */
  async function deleteAllFavorites() {
    // The order matters: without a locked list, `ensureAccess` isn't called and the deletion
    // starts at once. With one, it starts only if access is granted, and otherwise nothing
    // happens.
    if (!(await hasLockedFavoritePlaylist()) || (await pin.ensureAccess())) props.onDeleteAllFavorites();
  }

  return (
    <section
      className="app-shell__settings-actions"
      aria-label={t('tv.shell.sidebar.tools.globalSettings')}
      onKeyDown={handleActionKeyDown}
      onPointerDown={holdPressedButton}
    >
      <ActionRow {...row('providers')} onActivate={props.onNavigateProviders} />
      <ActionRow {...row('download-folder')} rightTarget=".app-shell__settings-detail button" />
      <ActionRow {...row('drive')} onActivate={() => navigateToDrivePanel(true)} />

      <ActionRow
        {...row('favorites-cleanup')}
        mark="destructive"
        isUnavailable={isDeletingFavorites}
        onActivate={deleteAllFavorites}
      />
      {isDeletingFavorites && (
        <p className="tv-note" role="status">
          {t('tv.shell.settings.note.deletingFavorites')}
        </p>
      )}
      <ErrorNote message={props.deleteFavoritesError} />

      <ActionRow
        {...row('parental-pin')}
        title={pin.title}
        tooltip={pin.isEnabled ? t('tv.shell.parental.action.changePin') : undefined}
        mark={pin.parentalBusy ? 'disabled' : undefined}
        isUnavailable={pin.parentalBusy}
        rightTarget=".app-shell__settings-card .tv-switch"
        onActivate={pin.setOrChange}
      >
        <button
          type="button"
          role="switch"
          className="tv-switch"
          title={switchLabel}
          aria-label={switchLabel}
          aria-checked={pin.isEnabled}
          aria-disabled={pin.parentalBusy}
          data-sn-left={buildActionSelector('parental-pin')}
          data-sn-up={buildActionSelector('favorites-cleanup')}
          data-sn-down={buildActionSelector('support')}
          onFocus={() => props.onSelect('parental-pin')}
          onClick={pin.isEnabled ? pin.handleParentalDisable : pin.setOrChange}
        />
      </ActionRow>
      <ErrorNote message={pin.parentalFeedbackKey && t(pin.parentalFeedbackKey)} />

      <ActionRow {...row('support')} />
    </section>
  );
}
