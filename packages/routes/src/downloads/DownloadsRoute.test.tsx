// @vitest-environment happy-dom

import type { DownloadsSnapshot, DownloadTask } from '@qelvo/bridge';
import {
  type DesktopDownloadsClient,
  DesktopDownloadsProvider,
  onAppEvent,
  sendAppEvent,
} from '@qelvo/shell';
import { act, render, settle, t } from '@qelvo/shell/testing';
import { expect, it, onTestFinished, vi } from 'vitest';
import { DownloadsRoute } from './DownloadsRoute';

/**
 * The cast allows a task with only some of its fields. The id is also the title, so a row can be
 * recognised by its text.
 */
const task = (id: string, status: DownloadTask['status']) =>
  ({ id, title: id, status, mediaKind: 'movie', downloadedBytes: 0, totalBytes: null }) as DownloadTask;
const snapshot = (...tasks: readonly DownloadTask[]): DownloadsSnapshot => ({
  tasks,
  settings: { folderName: 'Qelvo', isDefault: true },
  suspensionReason: null,
});

/** Draws the screen, and returns a function that changes its tasks. */
async function draw(...tasks: readonly DownloadTask[]) {
  // Does nothing until the provider subscribes and its listener is stored here. From then on, a
  // test can send snapshots as the client would.
  let push: (next: DownloadsSnapshot) => void = () => undefined;
  const client = {
    getSnapshot: async () => snapshot(...tasks),
    subscribe: (listener: typeof push) => {
      push = listener;
      return () => undefined;
    },
  } as DesktopDownloadsClient;
  render(
    <DesktopDownloadsProvider client={client} onError={() => undefined} onPlayTask={() => undefined}>
      <DownloadsRoute t={t} locale="en" />
    </DesktopDownloadsProvider>,
  );
  // The first snapshot comes from a promise, so the rows exist only after this.
  await settle();
  return (...next: readonly DownloadTask[]) => act(() => push(snapshot(...next)));
}

it('keeps the focus on a task that moves, and on its neighbour when it is deleted', async () => {
  const change = await draw(task('first', 'queued'), task('second', 'queued'));
  // Names both the row and the button in focus, so that one comparison shows whether either has
  // changed.
  const focused = () => {
    const button = document.activeElement;
    const row = button?.closest('.desktop-download-row');
    return `${row?.querySelector('strong')?.textContent}: ${button?.getAttribute('aria-label')}`;
  };
  document.querySelector('button')?.focus();
  expect(focused()).toBe('first: Pause');
  // The pause moves the task from the active group to the paused one. React builds a new row
  // there, so the focused button is gone and the focus has to be set again.
  change(task('second', 'queued'), task('first', 'paused'));
  expect(focused()).toBe('first: Resume');
  // Now the focused row disappears together with its task, and the only row left takes over.
  change(task('second', 'queued'));
  expect(focused()).toBe('second: Pause');
});

it('leaves the focus to the sidebar when a dialog closes and no task is left', async () => {
  const focusSidebar = vi.fn();
  onTestFinished(onAppEvent('qelvo:focus-sidebar', focusSidebar));
  const change = await draw(task('only', 'queued'));
  // While there is a task, the sidebar must not be asked to take the focus.
  sendAppEvent('qelvo:focus-browse-content');
  expect(focusSidebar).not.toHaveBeenCalled();
  // Called without tasks, this empties the list, so the same event now has to be passed on to the
  // sidebar.
  change();
  sendAppEvent('qelvo:focus-browse-content');
  expect(focusSidebar).toHaveBeenCalledOnce();
});
