// @vitest-environment happy-dom
import type { DownloadsSnapshot, DownloadTask } from '@qelvo/bridge';
import { type DesktopDownloadsClient, DesktopDownloadsProvider } from '@qelvo/shell';
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, it, vi } from 'vitest';
import { DownloadsRoute } from './DownloadsRoute';

const task = (id: string, status: DownloadTask['status']) =>
  ({ id, title: id, status, mediaKind: 'movie', downloadedBytes: 0, totalBytes: null }) as DownloadTask;
const snapshot = (...tasks: readonly DownloadTask[]): DownloadsSnapshot => ({
  tasks,
  settings: { folderName: 'Qelvo', isDefault: true },
  suspensionReason: null,
});

it('keeps the focus on a task that moves, and on its neighbour when it is deleted', async () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  let push: (next: DownloadsSnapshot) => void = () => undefined;
  const client = {
    getSnapshot: async () => snapshot(task('first', 'queued'), task('second', 'queued')),
    subscribe: (listener: typeof push) => {
      push = listener;
      return () => undefined;
    },
  } as DesktopDownloadsClient;
  const root = createRoot(document.body.appendChild(document.createElement('div')));
  await act(async () =>
    root.render(
      <DesktopDownloadsProvider client={client} onError={() => undefined} onPlayTask={() => undefined}>
        <DownloadsRoute t={(key) => key} locale="en" />
      </DesktopDownloadsProvider>,
    ),
  );
  const focused = () => {
    const button = document.activeElement;
    const row = button?.closest('.desktop-download-row');
    return `${row?.querySelector('strong')?.textContent}: ${button?.getAttribute('aria-label')}`;
  };
  document.querySelector('button')?.focus();
  expect(focused()).toBe('first: desktop.download.action.pause');
  act(() => push(snapshot(task('second', 'queued'), task('first', 'paused'))));
  expect(focused()).toBe('first: desktop.download.action.resume');
  act(() => push(snapshot(task('second', 'queued'))));
  expect(focused()).toBe('second: desktop.download.action.pause');
  act(() => root.unmount());
  vi.unstubAllGlobals();
});
