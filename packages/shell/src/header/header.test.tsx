// @vitest-environment happy-dom
import { act } from 'react';
import { describe, expect, it, vi } from 'vitest';
import { onAppEvent } from '../events';
import { render } from '../testing';
import type { SceneHeaderProps } from './headerActions';
import { SceneHeader } from './SceneHeader';

const ignore = () => {};
/**
 * The header on a list of playlists with nothing selected. Each case below spreads its own props
 * over this base, so a row names only what differs. Untouched, it gives "edit plus search".
 */
const playlists: SceneHeaderProps = {
  screen: 'movies',
  title: '',
  t: (key) => key,
  onBack: ignore,
  onCreatePlaylist: ignore,
  viewMode: 'list',
  onViewModeChange: ignore,
  editMode: false,
  onEditModeChange: ignore,
  onDeleteRequest: ignore,
  onEditRequest: ignore,
  onCopyToFavoritesRequest: ignore,
  onSearchQueryChange: ignore,
  showViewActions: true,
  showViewToggle: false,
  hasOpenedPlaylist: false,
  detailBatchEditActive: false,
  suppressBrowseActions: false,
};
const opened = { showViewActions: false, showViewToggle: true, hasOpenedPlaylist: true } as const;
/**
 * Live channels have no view toggle, and the resolver leaves out sorting for them too. Passing
 * onToggleEpg is what adds the guide button.
 */
const openedLive = { ...opened, screen: 'live', showViewToggle: false, onToggleEpg: ignore } as const;

const draw = (props: Partial<SceneHeaderProps>) => render(<SceneHeader {...playlists} {...props} />);
const buttons = () => [...document.querySelectorAll<HTMLButtonElement>('[data-action-id]')];
/**
 * Sends the key to the focused element and returns whether a handler took it. The event must be
 * cancelable, because otherwise defaultPrevented would stay false whatever the header does.
 */
const press = (key: string) => {
  const event = new KeyboardEvent('keydown', { key, bubbles: true, cancelable: true });
  act(() => void document.activeElement?.dispatchEvent(event));
  return event.defaultPrevented;
};

describe('actions', () => {
  // "~" marks a disabled button. "search" stands for the search box.
  it.each<[string, Partial<SceneHeaderProps>, string]>([
    ['playlists', {}, 'edit plus search'],
    ['choosing playlists', { editMode: true }, 'edit ~edit-selected'],
    [
      'one chosen',
      { editMode: true, batchSelectionCount: 1 },
      'edit edit-selected playlist-batch-favorites trash',
    ],
    [
      'favorites',
      { screen: 'favorites', editMode: true, batchSelectionCount: 2 },
      'edit ~edit-selected trash',
    ],
    ['channels', openedLive, 'detail-refresh detail-batch-mode epg search'],
    ['films', opened, 'toggle detail-sort detail-refresh detail-batch-mode search'],
    [
      'choosing films',
      { ...opened, detailBatchEditActive: true },
      'detail-batch-mode ~detail-batch-favorites ~detail-batch-delete',
    ],
    ['episodes', { ...opened, screen: 'series', suppressBrowseActions: true }, ''],
    ['history', { screen: 'history', onClearHistoryRequest: ignore }, 'history-clear'],
    ['settings', { screen: 'settings' }, ''],
  ])('%s', (_name, props, expected) => {
    draw(props);
    // Joins the ids in page order, so a row checks the order of the buttons as well as which ones
    // exist. For example, an inactive "header-edit-selected" becomes "~edit-selected".
    const ids = buttons().map(
      (button) =>
        (button.getAttribute('aria-disabled') ? '~' : '') + button.dataset.actionId?.replace('header-', ''),
    );
    // The search box is appended after all buttons, so a row shows that it exists but not where it
    // is placed.
    if (document.querySelector('.app-shell__desktop-route-search input')) ids.push('search');
    expect(ids.join(' ')).toBe(expected);
  });

  it('does nothing where there is nothing to act on', () => {
    const onEditRequest = vi.fn();
    draw({ editMode: true, batchSelectionCount: 2, onEditRequest });
    // The button at index 1 is "edit-selected", which needs exactly one chosen playlist and here
    // has two. The aria-disabled attribute alone doesn't stop a click, so the header has to ignore
    // it.
    act(() => buttons()[1]?.click());
    expect(onEditRequest).not.toHaveBeenCalled();
  });
});

describe('keys', () => {
  it('moves along the actions and stops at both ends', () => {
    draw(opened);
    buttons()[0]?.focus();
    expect(press('ArrowLeft')).toBe(true);
    expect(document.activeElement).toBe(buttons()[0]);
    // Four buttons are drawn, so three steps reach the last one. The other six press against the
    // end and must still be taken.
    for (let step = 0; step < 9; step++) expect(press('ArrowRight')).toBe(true);
    expect(document.activeElement).toBe(buttons().at(-1));
  });

  it('leaves the arrows to the page when there is one action, and clicks once with Enter', () => {
    const onClearHistoryRequest = vi.fn();
    draw({ screen: 'history', onClearHistoryRequest });
    buttons()[0]?.focus();
    expect(press('ArrowRight')).toBe(false);
    // The header must prevent the default here, or a browser would add its own click to the
    // header's.
    expect(press('Enter')).toBe(true);
    expect(onClearHistoryRequest).toHaveBeenCalledOnce();
  });

  it('goes down into the content, also when that is drawn a moment later', () => {
    // Fake timers have to be in place before the key press, so that a timer started by it can be
    // run by hand.
    vi.useFakeTimers();
    const listener = vi.fn();
    const stop = onAppEvent('qelvo:focus-browse-content', listener);
    draw({});
    buttons()[0]?.focus();
    press('ArrowDown');
    vi.runAllTimers();
    // Counted after all timers have run, so a repeated request is included.
    expect(listener).toHaveBeenCalledTimes(2);
    stop();
    vi.useRealTimers();
  });
});
