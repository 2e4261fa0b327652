// @vitest-environment happy-dom

import type { DownloadsSnapshot, DownloadTask } from '@qelvo/bridge';
import { type DesktopDownloadsClient, DesktopDownloadsProvider } from '@qelvo/shell';
import { act, render, settle, t } from '@qelvo/shell/testing';
import { expect, it } from 'vitest';
import { DownloadsRoute } from './DownloadsRoute';

const task = (id: string, status: DownloadTask['status']) =>
  ({ id, title: id, status, mediaKind: 'movie', downloadedBytes: 0, totalBytes: null }) as DownloadTask;
const snapshot = (...tasks: readonly DownloadTask[]): DownloadsSnapshot => ({
  tasks,
  settings: { folderName: 'Qelvo', isDefault: true },
  suspensionReason: null,
});

it('keeps the focus on a task that moves, and on its neighbour when it is deleted', async () => {
  let push: (next: DownloadsSnapshot) => void = () => undefined;
  const client = {
    getSnapshot: async () => snapshot(task('first', 'queued'), task('second', 'queued')),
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
  await settle();
  const focused = () => {
    const button = document.activeElement;
    const row = button?.closest('.desktop-download-row');
    return `${row?.querySelector('strong')?.textContent}: ${button?.getAttribute('aria-label')}`;
  };
  document.querySelector('button')?.focus();
  expect(focused()).toBe('first: Pause');
  act(() => push(snapshot(task('second', 'queued'), task('first', 'paused'))));
  expect(focused()).toBe('first: Resume');
  act(() => push(snapshot(task('second', 'queued'))));
  expect(focused()).toBe('second: Pause');
});
