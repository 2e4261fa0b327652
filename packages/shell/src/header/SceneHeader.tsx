/*
 * Draws a screen's title strip with an optional back button, action buttons and a search box, and
 * handles the keys pressed on its buttons. The props decide which actions and whether a search box
 * appear. Left and right move among the action buttons, while down asks the screen, through an app
 * event, to take the focus.
 */
import type { KeyboardEvent } from 'react';
import { sendAppEvent } from '../events';
import { TvIcon } from '../icons/TvIcon';
import { consumeModalKeyboardEvent, isActivationEvent } from '../keys/keyMeanings';
import { type HeaderAction, resolveHeaderActions, type SceneHeaderProps } from './headerActions';

/** The strip above a screen's content. The window can be dragged by this strip. */
export function SceneHeader(props: SceneHeaderProps) {
  // The empty default keeps the search input controlled when no query is passed.
  const { t, title, hasOpenedPlaylist, onBack, searchQuery = '' } = props;
  const { actions, hasSearch } = resolveHeaderActions(props);
  const closeLabel = t('tv.playback.epg.close');
  const searchLabel = t('tv.shell.search.placeholder.list');

  return (
    <header className="app-shell__scene-header">
      {hasOpenedPlaylist && (
        <button
          type="button"
          className="app-shell__desktop-back"
          data-sn-focusable="true"
          aria-label={closeLabel}
          title={closeLabel}
          onClick={onBack}
          onKeyDown={goDownIntoContent}
        >
          ‹
        </button>
      )}
      <h1 className="app-shell__scene-title">{title}</h1>
      {(actions.length > 0 || hasSearch) && (
        <div className="app-shell__scene-actions">
          {actions.map((action) => (
            <ActionButton key={action.id} action={action} />
          ))}
          {hasSearch && (
            <label className="app-shell__desktop-route-search">
              <TvIcon name="search" />
              <input
                type="search"
                placeholder={searchLabel}
                aria-label={searchLabel}
                value={searchQuery}
                onChange={(event) => props.onSearchQueryChange(event.target.value)}
              />
            </label>
          )}
        </div>
      )}
    </header>
  );
}

function ActionButton({ action }: { readonly action: HeaderAction }) {
  // `face` is either the text "EPG", which is drawn as it is and put before the label for screen
  // readers, or the name of an icon.
  const { id, label, face, isDanger, isActive, isInactive } = action;
  const classes = [
    'app-shell__scene-action',
    isActive && 'app-shell__scene-action--active',
    isDanger && 'app-shell__scene-action--danger',
  ];
  return (
    <button
      type="button"
      className={classes.filter(Boolean).join(' ')}
      data-sn-focusable="true"
      data-sn-id={id}
      data-action-id={id}
      aria-label={face === 'EPG' ? `${face}: ${label}` : label}
      title={label}
      aria-pressed={isActive}
      aria-disabled={isInactive || undefined}
      onClick={() => {
        // An inactive button has only `aria-disabled`, so it can still take the focus and be
        // clicked. This check is what stops its action.
        if (!isInactive) action.run();
      }}
      onKeyDown={handleActionKeyDown}
    >
      {face === 'EPG' ? face : <TvIcon name={face} />}
    </button>
  );
}

function handleActionKeyDown(event: KeyboardEvent<HTMLButtonElement>) {
  const button = event.currentTarget;
  if (isActivationEvent(event)) {
    consumeModalKeyboardEvent(event);
    // Goes through `onClick`, so the check for inactive actions holds for keys too.
    button.click();
  } else if (event.key === 'ArrowLeft' || event.key === 'ArrowRight') {
    // Holds only the action buttons: the back button is outside this parent, and the search box is
    // an input.
    const buttons = [...(button.parentElement?.querySelectorAll<HTMLButtonElement>('button') ?? [])];
    // A lone button leaves the event unconsumed, so that other key handlers can still act on it.
    if (buttons.length < 2) return;
    consumeModalKeyboardEvent(event);
    // At either end the index is out of range (-1 or the length), so the focus stays put, though
    // the key is already consumed.
    buttons[buttons.indexOf(button) + (event.key === 'ArrowRight' ? 1 : -1)]?.focus();
  } else goDownIntoContent(event);
}

/**
 * Shared by the back button and the action buttons. Keys other than down pass through untouched.
 */
function goDownIntoContent(event: KeyboardEvent) {
  if (event.key !== 'ArrowDown') return;
  consumeModalKeyboardEvent(event);
  sendAppEvent('qelvo:focus-browse-content');
  // A list that is being drawn at this moment misses the first request, so a second one follows.
  setTimeout(() => sendAppEvent('qelvo:focus-browse-content'), 0);
}
