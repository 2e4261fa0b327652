// @vitest-environment happy-dom
import type { DownloadsSnapshot, DownloadTask } from '@qelvo/bridge';
import type { SavedReference } from '@qelvo/library';
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { afterEach, beforeEach, expect, it, vi } from 'vitest';
import type { DesktopDownloadsClient } from '../contracts';
import { DesktopDownloadButton } from './DesktopDownloadButton';
import { DesktopDownloadsProvider, emptySnapshot } from './DesktopDownloadsContext';

beforeEach(() => vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true));
afterEach(() => {
  vi.unstubAllGlobals();
  document.body.replaceChildren();
});

const reference = {
  id: 'film',
  providerId: 'p',
  kind: 'asset',
  routeType: 'movie',
  title: 'The Long Tide',
  playbackUrl: 'http://panel.example/1.mp4',
} as SavedReference;
const task = {
  id: 't',
  referenceId: 'film',
  providerId: 'p',
  mediaKind: 'movie',
  title: 'The Long Tide',
  status: 'queued',
  progress: null,
} as DownloadTask;

async function show(client: Partial<DesktopDownloadsClient>) {
  const onError = vi.fn();
  const container = document.body.appendChild(document.createElement('div'));
  const root = createRoot(container);
  let push: (snapshot: DownloadsSnapshot) => void = () => undefined;
  const host = {
    getSnapshot: async () => emptySnapshot,
    subscribe: (listener: typeof push) => {
      push = listener;
      return () => undefined;
    },
    ...client,
  } as DesktopDownloadsClient;
  await act(async () =>
    root.render(
      <DesktopDownloadsProvider client={host} onError={onError} onPlayTask={() => undefined}>
        <DesktopDownloadButton reference={reference} t={(key) => key} locale="en" />
      </DesktopDownloadsProvider>,
    ),
  );
  const button = () => container.querySelector('button');
  return { onError, button, push: (snapshot: DownloadsSnapshot) => act(async () => push(snapshot)) };
}

it('starts one download for a double click, and shows it before the host tells of it', async () => {
  const enqueue = vi.fn(async () => ({ ok: true, task }) as const);
  const { button } = await show({ enqueue });
  await act(async () => {
    button()?.click();
    button()?.click();
  });
  expect(enqueue).toHaveBeenCalledOnce();
  expect(button()?.className).toContain('--queued');
});

it('reports a failure once, also when the host is gone', async () => {
  const { button, onError } = await show({ enqueue: () => Promise.reject(new Error('gone')) });
  await act(async () => button()?.click());
  expect(onError.mock.calls).toEqual([['unknown']]);
  expect(button()?.getAttribute('aria-disabled')).toBe('false');
});

it('keeps what the host pushed when the first answer comes late', async () => {
  let answer: (snapshot: DownloadsSnapshot) => void = () => undefined;
  const { button, push } = await show({
    getSnapshot: () =>
      new Promise((resolve) => {
        answer = resolve;
      }),
  });
  await push({ ...emptySnapshot, tasks: [{ ...task, status: 'completed' }] });
  await act(async () => answer(emptySnapshot));
  expect(button()?.className).toContain('--completed');
});
